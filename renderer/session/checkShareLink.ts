const SHARE_PATH = /\/s\/(\w+)$/
const OLDER_SHARE_ROUTE = /(?:diffResultShare|pdfDiffResult)\?shareKey=(\w+)/

/** Whether the page was opened by a share link, and the link's key. */
export function checkShareLink(): { isShareLink: boolean; shareKey: string } {
  const shareKey = (SHARE_PATH.exec(location.pathname) ?? OLDER_SHARE_ROUTE.exec(location.hash))?.[1] ?? ''
  return { isShareLink: shareKey !== '', shareKey }
}
