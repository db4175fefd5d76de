import { t } from '@/base/i18n'
import { NODE_ATTRIBUTE } from './serverAttributes'

/** The text of a document that the server has rendered. Throws at any other web page, such as a gateway's. */
export function readServerHtml(bytes: Uint8Array): string {
  const html = new TextDecoder().decode(bytes)
  if (html && !html.includes(NODE_ATTRIBUTE)) throw new Error(t('网络错误'))
  return html
}
