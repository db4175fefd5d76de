// What may import what. `npm run check` has dependency-cruiser keep it. Only tests and scripts import as they like.

/**
 * What the local service loads of the pages: values, and functions that need nothing else. The request layer or the
 * store would make each of its starts, and each process of its queue, wait for them.
 */
const SHARED_WITH_SERVICE = [
  'renderer/base/env.ts',
  'renderer/base/i18n',
  'renderer/base/timing/rememberAnswers.ts',
  'renderer/base/values',
  'renderer/session/api/(codes|compareStatus|DiffStatus|recheckTypes|taskStatus|toTimestampNumber)[.]ts',
  'renderer/session/base64Encrypt.ts',
  'renderer/session/cipher/(base64|CBC|Crypt|GCM|makePaddingBytes)[.]ts',
  'renderer/session/protocol',
  'renderer/store/differenceTypes',
  'renderer/store/formatDiff/formatBox.ts',
  'renderer/widgets/(customer-service|invoices)/(codes|records|validation)[.]ts',
]

/**
 * - `outside`: all that the folder may import from the project's other folders.
 * - `types`: where it may `import type` as well, for that loads nothing.
 * - `floors`: what stands in the folder, from the ground up. Each floor imports only from those before it.
 *   "the rest" is what the line doesn't name; in the pages these are the screens.
 * - `freeTypes`: an `import type` may look up as well, for it loads nothing.
 * - `doors`: the only files of the folder that others import, and what they are for.
 */
const FOLDERS = {
  bridge: { outside: [] },
  main: { outside: ['bridge', 'renderer/base'] },
  renderer: {
    outside: ['bridge', 'platform/pdf-engine'],
    floors:
      'static/loading < base < session < store < engine < static/pdf-document-viewer < the rest < shell < index.ts',
  },
  'renderer/engine': { outside: ['platform/pdf-engine'] },
  'renderer/static/pdf-document-viewer': {
    outside: ['renderer/engine', 'platform/pdf-engine'],
    floors: 'the rest < worker < core < annotations < tools < application < index.ts < preloadViewer.ts < extensions',
    freeTypes: true,
    doors: {
      'index.ts': 'types',
      'core/viewerUtils/index.ts': 'pure values',
      'preloadViewer.ts': 'its code for later',
    },
  },
  'platform/pdf-engine': { outside: [] },
  'platform/desktop': { outside: ['main', 'platform/claimFolder.ts'] },
  'platform/service': {
    outside: ['main/scheme.ts', ...SHARED_WITH_SERVICE, 'platform/pdf-engine', 'platform/claimFolder.ts'],
    types: ['renderer'],
    floors: `base < documents < compare < storage < http < exports < lists < office < text < archives < conversion
      < repeat < queue < tasks < widgets < administration < calls < the rest`,
    freeTypes: true,
  },
}

/** Matches these files, and whatever lies in these folders. */
const under = (...paths) => `^(${paths.join('|')})(/|$)`

const LOADS_NOTHING = ['type-only', 'type-import']

function outsideRules([folder, { outside, types = [] }]) {
  const rule = {
    name: folder,
    comment: `Of the other folders ${folder} knows ${outside.join(', ') || 'none'}: let its user hand this in.`,
    from: { path: under(folder) },
  }
  return [
    { ...rule, to: { dependencyTypes: ['local'], pathNot: under(folder, ...outside, ...types) } },
    { ...rule, to: { path: under(...types), pathNot: under(...outside), dependencyTypesNot: LOADS_NOTHING } },
  ].slice(0, types.length > 0 ? 2 : 1)
}

function floorRules([folder, { floors, freeTypes }]) {
  if (!floors) return []
  const names = floors.split(/\s*<\s*/)
  const rest = `^${folder}/(?!(${names.join('|')})(/|$))`
  const places = names.map((name) => (name === 'the rest' ? rest : under(`${folder}/${name}`)))
  return names.slice(0, -1).map((name, index) => ({
    name: `${folder}/${name}`,
    comment: `Floors only look down (${names.join(' < ')}): move what both need down, or hand it in.`,
    from: { path: places[index] },
    to: { path: places.slice(index + 1), dependencyTypesNot: freeTypes ? LOADS_NOTHING : [] },
  }))
}

function doorRules([folder, { doors }]) {
  if (!doors) return []
  const files = Object.keys(doors)
  const purposes = files.map((file) => `${file} (${doors[file]})`)
  return {
    name: `the doors of ${folder}`,
    comment: `Export this from ${purposes.join(' or ')}, and import it from there.`,
    from: { pathNot: under(folder) },
    to: { path: under(folder), pathNot: under(...files.map((file) => `${folder}/${file}`)) },
  }
}

const rows = Object.entries(FOLDERS)

export default {
  forbidden: [
    ...rows.flatMap(outsideRules),
    ...rows.flatMap(floorRules),
    ...rows.flatMap(doorRules),
    {
      name: 'shared with the service',
      comment: 'The local service loads this file too: it must not bring more of the pages along.',
      from: { path: under(...SHARED_WITH_SERVICE) },
      to: { path: '^renderer/', pathNot: under(...SHARED_WITH_SERVICE), dependencyTypesNot: LOADS_NOTHING },
    },
    {
      name: 'path aliases',
      comment: 'Import by path alias from another folder of the pages.',
      from: { path: '^renderer/([^/]+)/' },
      to: { path: '^renderer/', pathNot: '^renderer/$1/', dependencyTypesNot: ['aliased'] },
    },
  ].map((rule) => ({ ...rule, severity: 'error' })),
  options: {
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
    exclude: { path: ['node_modules', '[.]test[.]ts$'] },
    doNotFollow: { path: '^(scripts|tests)/' },
    enhancedResolveOptions: { extensions: ['.ts', '.vue'] },
    skipAnalysisNotInRules: true,
  },
}
