export { DEFAULT_VISIBLE_DIFF_FIELDS } from '../diff-options'
export { default as TavrelleUploadV2 } from './TavrelleUploadV2.vue'
export { MAX_ENTERPRISE_COMPARE_TASKS } from './useEnterprisePairs'
