import { compact } from 'lodash-es'
import type { TextRun } from '../documents/tokenize'
import type { Run } from './OfficeDocument'
import { shownText } from './runsHtml'

/** A run as the comparison sees it. A page's own number keeps its room in the text, but gives no token. */
export function toTextRun({ text, format: { isStruck, isHidden, script }, object, key, pageField }: Run): TextRun {
  const shown = shownText(text)
  return {
    text: pageField ? ' '.repeat(shown.length) : shown,
    styles: compact([isStruck && 'struck', script, isHidden && 'hidden']),
    hash: object?.hash ?? key,
    isFloating: object?.isFloating,
  }
}
