/*
 * Decides which features the screens offer, by combining the server's configuration, the edition
 * and shell of the build, and the signed-in user's record. No answer is stored: a switch is a
 * function that works it out when called, so one asked before the configuration arrives can differ
 * from one asked later. Code that knows its switch calls it directly, while code that holds just a
 * name goes through `isFeatureOn`.
 */
import { COMPARE_TYPE } from '../api/codes'
import { isEdition } from '../edition'
import type { ServerConfig } from '../protocol/ServerConfig'
import { sessionState } from '../sessionLinks'
import { getBrowserEnv } from './getBrowserEnv'
import { platformPerimeter as platform } from './platformPerimeter'
import { userPerimeter as user } from './userPerimeter'

/** Present in local storage with any value, it shows the predicted blocks whatever the server says. */
const PREDICT_CHECK_KEY = 'TAVRELLE_PREDICT_CHECK'

/**
 * Goes by truthiness, so an empty list counts as on, while 0, an empty text, a missing key or a
 * configuration not yet loaded count as off.
 */
function isConfigured(key: keyof ServerConfig): boolean {
  return Boolean(sessionState().config?.[key])
}

/**
 * Reading `localStorage` can itself throw, so the access has to stay inside the `try`.
 */
function isPredictCheckStored(): boolean {
  try {
    return localStorage.getItem(PREDICT_CHECK_KEY) !== null
  } catch {
    // A page in a foreign frame may be denied its storage.
    return false
  }
}

/**
 * Shared by two switches below, which therefore turn on and off together.
 */
const mayGiveFeedback = () => isConfigured('enable_compare_feedback') && user.isAdmin()

/** One switch per feature. */
export const featurePerimeter = {
  // By the server's configuration
  enableEqualDiffResult: () => isConfigured('include_equal'),
  enableRepeatCheck: () => isConfigured('enable_similarity'),
  enableExportAnnotationFile: () => isConfigured('export_annotation'),
  enableCommentFile: () => isConfigured('file_comment'),
  enableSelectParaseMode: () => isConfigured('enable_html_compare'),
  enableCopyPdfText: () => isConfigured('copy_text'),
  enablePredictBlockDiff: () => isConfigured('element_diff'),
  enableRecompareProject: () => isConfigured('recompare'),
  enableDefaultShowOCRChars: () => isConfigured('full_copy_text'),
  // This key drives four switches at once; they cannot be configured apart.
  enableShowCompareDocInfoDiff: () => isConfigured('enable_recheck'),
  enableExportElementReviewResult: () => isConfigured('enable_recheck'),
  enableCompareRecheck: () => isConfigured('enable_recheck'),
  enableShowConnectionRelation: () => isConfigured('enable_recheck'),
  enableUserManagementApiConfig: () => isConfigured('user_api_token_control'),
  isShowDiffSimilarity: () => isConfigured('diff_similarity'),
  enableResultCompare: () => isConfigured('result_compare'),
  enableBenchmarkFileAndHybridRepeatCheck: () => isConfigured('supported_benchmark_file_types'),
  enableCompareListEventStream: () => isConfigured('compare_list_enable_sse'),
  // The key is negated here and in the next switch, so both are on until the server sets it.
  enableCatalogLevelSet: () => !isConfigured('ignore_catalog_level'),
  enableIgnoreHeaderFooter: () => !isConfigured('ignore_header_footer'),

  // By edition and shell
  enableCompressPackageUpload: () => isEdition('ZOLTRA'),
  enableCommonCompare: () => isEdition('NEMBRA'),
  enableMultiDocumentCompare: () => isEdition('TUSKEL'),
  showDiffErrorInfoInFileList: () => isEdition('GRONVA'),
  showProjectSource: () => isEdition('MIRATOL'),
  enableWordConvertPdf: () => isEdition('RUMIK'),
  showFolderFileCreatedTime: () => isEdition('MIRATOL', 'FARNEK'),
  enableHybridRepeatCheck: () => isEdition('RUMIK-VE'),
  enableProjectUploadBtn: () => !isEdition('KELPRA'),
  enableChooseHistoryToUploadBtn: () => isEdition('RUMIK'),
  enablePorjectUploadTip: () => isEdition('MIRATOL', 'FARNEK'),
  enablePositionTableHeader: () => isEdition('NEMBRA'),
  enableDefaultGetAllDashboardData: () => isEdition('NEMBRA'),
  enableSwitchShowAllDiffs: () => isEdition('ZOLTRA'),
  enableSwitchOnlyShowDiffs: () => isEdition('ZOLTRA'),
  enableStatisticsThousandths: () => isEdition('NEMBRA'),
  enableOcrNumberDiffConfig: () => isEdition('ZOLTRA'),
  enableCompanyAbbreviation: () => isEdition('RUMIK-VE'),
  enableDefaultShowDiffListPanel: () => isEdition('DARVOL'),
  enableDefaultShowOtmDiffListPanel: () => isEdition('TUSKEL'),
  enableRepeatCheckListPanel: () => isEdition('RUMIK-VE'),
  enableMergeRepeatPoints: () => isEdition('RUMIK-VE'),
  enableJumpDiffCenter: () => isEdition('TUSKEL'),
  enableIgnoreRepeatPart: () => isEdition('QIRN', 'RUMIK-VE', 'ORBEL'),
  enableWheelJumpDiff: () => isEdition('ZOLTRA'),
  enableDiffIgnore: () => isEdition('KOSMAR'),
  enableTavrelleUploadV2: () => isEdition('SAMBRO', 'ORBEL'),
  enableLogout: () => !isEdition('MIRATOL', 'KELPRA', 'FARNEK'),
  showUserInfoInHeader: () => !isEdition('MIRATOL'),
  isShowServiceAgreement: () => !platform.isCustomer(),
  enableCustomHeaderStyle: () => !isEdition('QIRN', 'DARVOL') && platform.isCustomer(),
  // The shell is asked first: a browser on a Mac gets no toolbar, whatever its user agent says.
  showMacClientToolbar: () => platform.isDesktop() && getBrowserEnv().mac,
  showWindowsClientToolbar: () => platform.isDesktop() && getBrowserEnv().windows,
  enableUserFileManagement: () => isEdition('DARVOL'),

  // By user
  enableFileCompare: () => user.userCompareTypes().includes(COMPARE_TYPE.FILE),
  // Goes by the account's `platform` being "wx" and not by the edition, so it can be on in an
  // ORBEL build.
  enableDemoResult: () => user.isSambroUser(),
  /** The invoice widget. */
  enableQuorlet: () => user.isSambroUser(),
  enableAPI: () => Boolean(user.currentUser().config?.api_token_enabled),

  // By several of these
  enableFolderCompare: () =>
    isConfigured('enable_folder_compare') && user.userCompareTypes().includes(COMPARE_TYPE.FOLDER),
  enableSambroUserManagement: () => isEdition('SAMBRO') && user.isAdmin(),
  // In MUROV the role alone decides and the `tasks` key is ignored.
  enableTaskCompare: () => (isEdition('MUROV') ? user.isAdmin() : isConfigured('tasks')),
  // Just an explicit `false` in `enable_diff` turns this off; a missing key leaves it on, which
  // `isConfigured` would not. A user without a configuration of their own is granted the right, so
  // the switch is already on before anything has loaded.
  enableCompare: () => (user.enableCompare() || user.isAdmin()) && sessionState().config?.enable_diff !== false,
  // The server's key is required of everyone; the administrator's role makes up only for a right
  // missing from the user's own configuration.
  enableRepeatCheckTab: () => isConfigured('enable_similarity') && (user.enableRepeatCheck() || user.isAdmin()),
  enableUserManagement: () => isConfigured('user_management') && user.isAdmin(),
  enableDashboard: () => isConfigured('dashboard_management') && user.isAdmin(),
  showPredictBlock: () => isConfigured('enable_show_prediction') || isPredictCheckStored(),
  enableShareDiffResult: () => !isEdition('KOSMAR') && isConfigured('enable_share_api'),
  showRealCompareID: () => isEdition('SAMBRO', 'NORU') && user.isAdmin(),
  showCompareManagement: () => isConfigured('enable_adjust_priority') && user.isAdmin(),
  enableCompareFeedback: mayGiveFeedback,
  enableTestDatasets: mayGiveFeedback,
} satisfies Record<string, () => boolean>

/**
 * `satisfies` keeps the literal keys, so this is a union of the switch names; annotating the
 * object as a `Record` would widen it to `string`.
 */
export type FeatureName = keyof typeof featurePerimeter

/**
 * Looks at own keys only, so that an inherited name such as "toString" is not taken for a switch
 * and called.
 */
function isFeatureName(name: string): name is FeatureName {
  return Object.hasOwn(featurePerimeter, name)
}

/** Asks for a switch by its name, as a route does. A name that is no switch is refused. */
export function isFeatureOn(name: string): boolean {
  return isFeatureName(name) && featurePerimeter[name]()
}
