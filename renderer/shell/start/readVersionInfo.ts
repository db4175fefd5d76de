/** What the build wrote into the index page about itself: `env`, `gitBranch`, `gitVersion` and `gitCommit`. */
export function readVersionInfo(): DOMStringMap {
  const element = document.getElementById('version-info')
  if (!element) throw new Error('The page has no element "version-info"')
  return element.dataset
}
