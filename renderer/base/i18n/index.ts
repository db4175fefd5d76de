import { env } from '../env'
import { createTranslator, type NamedValues } from './createTranslator'
import jp from './jp.json'
import zh_CN from './zh_CN.json'

export { jp, zh_CN }

/** The process's translator. `APP_LANGUAGE` is fixed at build time, so the language never changes while it runs. */
export const i18n = createTranslator({ zh_CN, jp }, () => env('APP_LANGUAGE') || 'zh_CN')

/** The text to show for `key`, which is the text's Chinese wording, with its `{placeholders}` filled. */
export function t(key: string, values?: NamedValues): string {
  return i18n.t(key, values)
}
