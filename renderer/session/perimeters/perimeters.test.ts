/*
 * Checks the perimeters as a whole: which switches an edition, a configuration key, a role or the
 * shell turns on or off, and which texts follow from them. Most tables go through `flippedBy`,
 * which compares all feature switches before and after one change, so a switch that reacts
 * unexpectedly fails the case as surely as one that does not react. A new switch therefore has to
 * be entered in the tables wherever it flips. Rules that need several inputs at once are asked one
 * by one through `isFeatureOn`.
 */
import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import { afterEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { EDITIONS, type Edition } from '../edition'
import type { ServerConfig } from '../protocol/ServerConfig'
import type { UserInfoRecord } from '../protocol/UserInfoRecord'
import { customerTextPerimeter, type FeatureName, featurePerimeter, isFeatureOn, platformPerimeter } from '.'

// Takes back the `window` and `localStorage` stubs, which would otherwise reach the following
// cases.
afterEach(() => vi.unstubAllGlobals())

const ADMIN = { role: 2 }

/**
 * Calls every member, so a perimeter passed here may hold nothing but functions that need no
 * argument.
 */
function switchesOn(perimeter: Record<string, () => boolean>): string[] {
  return Object.keys(perimeter).filter((name) => perimeter[name]())
}

/** The switches that `change` turns on ("+") and off ("-"), starting from an edition without switches of its own. */
function flippedBy(change: () => void): string[] {
  // The baseline is set up anew at each call, so that a second call in the same test does not
  // start from the first one's session.
  setBuildSettings({ APP_DIST: 'WELDO' })
  connectTestSession()
  // Has to be taken before `change` runs, since the switches answer from the current state.
  const before = switchesOn(featurePerimeter)
  change()
  const after = switchesOn(featurePerimeter)
  const added = after.filter((name) => !before.includes(name)).map((name) => `+${name}`)
  // Sorted like the result of `names`, so the tables may list their switches in any order.
  return [...added, ...before.filter((name) => !after.includes(name)).map((name) => `-${name}`)].sort()
}

/**
 * Turns a list in one text into sorted names; a missing or empty list gives an empty array, which
 * means that nothing flips.
 */
const names = (list = '') => list.split(' ').filter(Boolean).sort()

test('before anything is known, a customer has only what needs no permission', () => {
  setBuildSettings({ APP_DIST: 'WELDO' })
  // Disconnecting leaves neither configuration nor user. `enableCompare` is still expected,
  // because an absent record withholds no right and an absent `enable_diff` is not `false`.
  connectTestSession().disconnect()
  expect(switchesOn(featurePerimeter).sort()).toEqual(
    names(
      'enableCatalogLevelSet enableIgnoreHeaderFooter enableProjectUploadBtn enableLogout showUserInfoInHeader enableCustomHeaderStyle enableCompare',
    ),
  )
})

/**
 * What changes when a build stops counting as a customer's: the agreement appears and the custom
 * header goes. The desktop case below reuses it.
 */
const OWN_SERVICE = '+isShowServiceAgreement -enableCustomHeaderStyle'
const EMBEDDED = '+showFolderFileCreatedTime +enablePorjectUploadTip -enableLogout'
/**
 * An edition missing here is expected to flip nothing. MUROV is one: its own rule for
 * `enableTaskCompare` asks for an administrator, and these cases sign none in.
 */
const BY_EDITION: Partial<Record<Edition, string>> = {
  SAMBRO: `${OWN_SERVICE} +enableTavrelleUploadV2`,
  ORBEL: `${OWN_SERVICE} +enableTavrelleUploadV2 +enableIgnoreRepeatPart`,
  NORU: OWN_SERVICE,
  MIRATOL: `${EMBEDDED} +showProjectSource -showUserInfoInHeader`,
  FARNEK: EMBEDDED,
  KELPRA: '-enableProjectUploadBtn -enableLogout',
  GRONVA: '+showDiffErrorInfoInFileList',
  RUMIK: '+enableWordConvertPdf +enableChooseHistoryToUploadBtn',
  'RUMIK-VE':
    '+enableHybridRepeatCheck +enableCompanyAbbreviation +enableRepeatCheckListPanel +enableMergeRepeatPoints +enableIgnoreRepeatPart',
  NEMBRA:
    '+enableCommonCompare +enablePositionTableHeader +enableDefaultGetAllDashboardData +enableStatisticsThousandths',
  ZOLTRA:
    '+enableCompressPackageUpload +enableSwitchShowAllDiffs +enableSwitchOnlyShowDiffs +enableOcrNumberDiffConfig +enableWheelJumpDiff',
  TUSKEL: '+enableMultiDocumentCompare +enableDefaultShowOtmDiffListPanel +enableJumpDiffCenter',
  QIRN: '+enableIgnoreRepeatPart -enableCustomHeaderStyle',
  DARVOL: '+enableDefaultShowDiffListPanel +enableUserFileManagement -enableCustomHeaderStyle',
  KOSMAR: '+enableDiffIgnore',
}

test.each(EDITIONS)('%s has its own switches and its own check, and no other', (edition) => {
  expect(flippedBy(() => setBuildSettings({ APP_DIST: edition }))).toEqual(names(BY_EDITION[edition]))
  // The edition set inside `flippedBy` is still in force here. `isCustomer` is left out because
  // many editions share it.
  const checks = switchesOn(platformPerimeter).filter((name) => name !== 'isCustomer')
  // Upper case and the dropped hyphen bring both spellings together: "RUMIK-VE" becomes
  // "ISRUMIKVE", as does `isRumikVe`.
  expect(checks.map((name) => name.toUpperCase())).toEqual(edition === 'WELDO' ? [] : [`IS${edition.replace('-', '')}`])
})

// Editions are compared letter for letter, so "sambro" matches no check and falls to the
// customers.
test('an edition in other letters is an unknown customer', () => {
  setBuildSettings({ APP_DIST: 'sambro' })
  expect(switchesOn(platformPerimeter)).toEqual(['isCustomer'])
})

test.each([
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X)', '+showMacClientToolbar'],
  ['Mozilla/5.0 (Windows NT 10.0; Win64)', '+showWindowsClientToolbar'],
])('the desktop client on %s is no customer and has its toolbar', (userAgent, toolbar) => {
  // Stubbed before the baseline is taken, which does no harm: outside the desktop shell the agent
  // flips no toolbar.
  vi.stubGlobal('window', { navigator: { userAgent } })
  expect(flippedBy(() => setBuildSettings({ APP_IS_DESKTOP: 'true' }))).toEqual(names(`${OWN_SERVICE} ${toolbar}`))
})

// The second column holds for everyone, the third is what an administrator gets on top.
// `enable_folder_compare` flips nothing in either case, because the user's `compare_types` must
// list the folder type as well.
test.each<[keyof ServerConfig, forAll: string, forAdministrators?: string]>([
  ['include_equal', '+enableEqualDiffResult'],
  ['enable_similarity', '+enableRepeatCheck +enableRepeatCheckTab'],
  ['export_annotation', '+enableExportAnnotationFile'],
  ['file_comment', '+enableCommentFile'],
  ['enable_html_compare', '+enableSelectParaseMode'],
  ['copy_text', '+enableCopyPdfText'],
  ['element_diff', '+enablePredictBlockDiff'],
  ['recompare', '+enableRecompareProject'],
  ['full_copy_text', '+enableDefaultShowOCRChars'],
  [
    'enable_recheck',
    '+enableShowCompareDocInfoDiff +enableExportElementReviewResult +enableCompareRecheck +enableShowConnectionRelation',
  ],
  ['user_api_token_control', '+enableUserManagementApiConfig'],
  ['diff_similarity', '+isShowDiffSimilarity'],
  ['result_compare', '+enableResultCompare'],
  ['supported_benchmark_file_types', '+enableBenchmarkFileAndHybridRepeatCheck'],
  ['compare_list_enable_sse', '+enableCompareListEventStream'],
  ['ignore_catalog_level', '-enableCatalogLevelSet'],
  ['ignore_header_footer', '-enableIgnoreHeaderFooter'],
  ['tasks', '+enableTaskCompare'],
  ['enable_show_prediction', '+showPredictBlock'],
  ['enable_share_api', '+enableShareDiffResult'],
  ['enable_folder_compare', ''],
  ['user_management', '', '+enableUserManagement'],
  ['dashboard_management', '', '+enableDashboard'],
  ['enable_adjust_priority', '', '+showCompareManagement'],
  ['enable_compare_feedback', '', '+enableCompareFeedback +enableTestDatasets'],
])('the key %s flips "%s"', (key, forAll, forAdministrators = '') => {
  // any value that is not empty is on, an empty list too
  const config = Object.fromEntries([[key, []]])
  expect(flippedBy(() => connectTestSession({ config }))).toEqual(names(forAll))
  // Compared with the same baseline without a user, so this also shows that the role alone flips
  // nothing in this edition.
  expect(flippedBy(() => connectTestSession({ config, userInfo: ADMIN }))).toEqual(
    names(`${forAll} ${forAdministrators}`),
  )
})

// Cases where two conditions meet. An empty user `config` withholds a right that a missing one
// would grant, and the administrator's role outweighs even an explicit `false`. The role sent as
// the text "2" is not the number 2, so it makes no administrator; `JSON.parse` lets that value
// past the type check.
test.each<[FeatureName, boolean, Edition, ServerConfig, UserInfoRecord]>([
  ['enableCompare', false, 'SAMBRO', { enable_diff: false }, ADMIN],
  ['enableCompare', false, 'SAMBRO', { enable_diff: true }, { config: {} }],
  ['enableCompare', true, 'SAMBRO', {}, { ...ADMIN, config: { enable_compare: false } }],
  ['enableRepeatCheckTab', false, 'SAMBRO', { enable_similarity: true }, { config: { enable_similarity: false } }],
  ['enableRepeatCheckTab', true, 'SAMBRO', { enable_similarity: true }, { ...ADMIN, config: {} }],
  ['enableFileCompare', true, 'SAMBRO', {}, { config: { compare_types: ['FILE'] } }],
  ['enableFolderCompare', false, 'SAMBRO', {}, { config: { compare_types: ['FOLDER'] } }],
  ['enableFolderCompare', true, 'SAMBRO', { enable_folder_compare: true }, { config: { compare_types: ['FOLDER'] } }],
  ['enableTaskCompare', false, 'MUROV', { tasks: true }, { role: 1 }],
  ['enableTaskCompare', true, 'MUROV', {}, ADMIN],
  ['enableShareDiffResult', false, 'KOSMAR', { enable_share_api: true }, ADMIN],
  ['enableSambroUserManagement', true, 'SAMBRO', {}, ADMIN],
  ['enableSambroUserManagement', false, 'NORU', {}, ADMIN],
  ['showRealCompareID', true, 'NORU', {}, ADMIN],
  ['showRealCompareID', false, 'NORU', {}, JSON.parse('{"role":"2"}')],
  ['enableDemoResult', true, 'ORBEL', {}, { platform: 'wx' }],
  ['enableQuorlet', true, 'ORBEL', {}, { platform: 'wx' }],
  ['enableAPI', true, 'ORBEL', {}, { config: { api_token_enabled: true } }],
])('%s is %s in %s with %j for %j', (name, expected, edition, config, userInfo) => {
  setBuildSettings({ APP_DIST: edition })
  connectTestSession({ config, userInfo })
  expect(isFeatureOn(name)).toBe(expected)
})

// The stored value is compared with `null`, not tested for truth, so an empty text is enough.
test('the prediction key counts even when it is stored empty', () => {
  expect(flippedBy(() => vi.stubGlobal('localStorage', { getItem: () => '' }))).toEqual(['+showPredictBlock'])
})

// The first name is inherited from `Object.prototype`; the second resembles a configuration key
// that is on, but the switch for that key is called `enableSelectParaseMode`.
test.each(['toString', 'enableHtmlCompare'])('%s is no switch and is refused', (name) => {
  connectTestSession({ config: { enable_html_compare: true } })
  expect(isFeatureOn(name)).toBe(false)
})

test('an answer that a screen holds follows the store', () => {
  connectTestSession().disconnect()
  // Created and first read without a session, so the cached `false` must be dropped once one is
  // connected.
  const mayManage = computed(featurePerimeter.enableUserManagement)
  expect(mayManage.value).toBe(false)
  const { state } = connectTestSession({ config: { user_management: true }, userInfo: ADMIN })
  expect(mayManage.value).toBe(true)
  // Replacing the record takes the role away while the configuration stays, which alone must be
  // enough to turn the answer back.
  state.userInfo = {}
  expect(mayManage.value).toBe(false)
})

// The rows walk down the order of `projectTitle`: edition, task comparison, common comparison,
// then the three ways to the comparison title, and last the fallback. YARDO-PEM appears twice to
// show that `enable_similarity` alone changes its title, while its owner label stays.
test.each<[Edition, ServerConfig, project: string, owner: string]>([
  ['BEXIL', { tasks: true }, '个人任务', '所属用户'],
  ['NEMBRA', { tasks: true }, '普通项目', '用户姓名'],
  ['NEMBRA', {}, '私有文档', '用户姓名'],
  ['SAMBRO', {}, '文档比对', '所属用户'],
  ['DARVOL', {}, '文档比对', '所属用户'],
  ['YARDO-PEM', { enable_similarity: true }, '文档比对', '上传人'],
  ['YARDO-PEM', {}, '文档管理', '上传人'],
])('%s with %j calls its list %s and the owner %s', (edition, config, project, owner) => {
  setBuildSettings({ APP_DIST: edition })
  connectTestSession({ config })
  expect(customerTextPerimeter.projectTitle()).toBe(project)
  expect(customerTextPerimeter.tableCellTitle().nickname).toBe(owner)
})
