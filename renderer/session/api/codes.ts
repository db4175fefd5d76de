import { t } from '@/base/i18n'

/** Display texts by the server's code. A code that the table lacks has no text. */
export type TextTable = Readonly<Record<number | string, string | undefined>>

export const ROLE = { CHANNEL_CREATOR: -2, USER: 1, ADMIN: 2 } as const

export const USER_STATUS = { DISABLED: 0, ACTIVE: 1 } as const

export const USER_DIALOG_TYPE = { ADD: 'add', EDIT: 'edit' } as const

/** Reminder channels in a user's `notify_modes`. */
export const REMIND_TYPE = { mm: 1, email: 2 } as const

/** How a new user's password reaches them: from the administrator's hand, or by e-mail. */
export const PWD_SEND_TYPE = { manual: 1, email: 2 } as const

/** The kinds of comparison that a user may be allowed to create. */
export const COMPARE_TYPE = { FILE: 'FILE', FOLDER: 'FOLDER', ZIP: 'ZIP' } as const

export const COMPARE_OPTIONS: TextTable = { [COMPARE_TYPE.FILE]: t('文件'), [COMPARE_TYPE.FOLDER]: t('文件夹') }

/** Document kinds, by the key that the server knows them by. */
export const COMPARE_FILE_TYPES: TextTable = {
  common: t('通用'),
  contract: t('合同'),
  leaflet: t('宣传单'),
  research_report: t('研究报告'),
}

export const COMPARE_FEEDBACK_TYPE = { CORRECT: 'correct', WRONG: 'wrong' } as const

/** How the server reads a document. A pair read the first way is compared as server-rendered HTML. */
export const PARSE_TYPES = { aspose: '1', skelmar: '2' } as const

/** How many uploads of the queue run at once. */
export const UPLOADING_FILES_NUM = 2

export const UPLOAD_TYPE = {
  COMPARE: 'compare',
  COMPARE_ZIP: 'compare_zip',
  SIMILARITY: 'similarity',
  OTM_UPLOAD: 'otm_upload',
} as const

/** The types with which the server refuses a share's password. */
export const SHARE_PASSWORD_INVALID = 1
export const SHARE_STATUS_INVALID = 2

/** The state of a one-to-many comparison. */
export const otmCompareStatus = { processing: 'processing', finished: 'finished', exception: 'exception' } as const

export const MULTI_DIFF_TYPE_TEXT: TextTable = { insert: t('新增'), delete: t('删除'), change: t('文字改动') }

/** Which faulty-wording analysis has finished. */
export const ANALYSIS_STATUS = { LLM_FINISHED: 'llm_faulty_word', SYS_FINISHED: 'sys_faulty_word' } as const

export const SIMILARITY_CHECK_MODE = { SIMILAR: 1, EXACT: 2 } as const

export const REPEAT_CHECK_STATUS = {
  PROCESSING: 'processing',
  FINISHED: 'finished',
  EXCEPTION: 'exception',
  WAIT_UPLOAD: 'wait_upload',
} as const

export const REPEAT_CHECK_STATUS_TEXT: TextTable = {
  [REPEAT_CHECK_STATUS.PROCESSING]: t('处理中...'),
  [REPEAT_CHECK_STATUS.FINISHED]: t('查重完成'),
  [REPEAT_CHECK_STATUS.EXCEPTION]: t('查重异常'),
  [REPEAT_CHECK_STATUS.WAIT_UPLOAD]: t('等待上传'),
}
