import type { Element } from '@xmldom/xmldom'
import { PAGE_FIELDS, type PageField } from '../../documents/WordSection'
import { attributeOf, childOf, childrenOf, numberAt, switchAt } from '../xmlElements'

/** Word draws these from their instruction and stores no result. */
const DRAWN_FIELDS = /^(SYMBOL|EQ|MACROBUTTON|GOTOBUTTON|LISTNUM|AUTONUM\w*)\b/i

/** The number of pages is typesetting in a header or footer. In the text it is a statement. */
export function pageFieldOf(instruction: string, isInMargin: boolean): PageField | undefined {
  const name = instruction.trim().split(/\W/, 1)[0].toUpperCase()
  return (isInMargin ? PAGE_FIELDS : PAGE_FIELDS.slice(0, 1)).find((field) => field === name)
}

/** What a field without a stored result shows. `form` holds the state of a form's check box or list. */
export function fieldText(instruction: string, form: Element | undefined): string {
  const [box, list] = [childOf(form, 'checkBox'), childOf(form, 'ddList')]
  if (box) return (switchAt(box, 'checked') ?? switchAt(box, 'default')) ? '☒' : '☐'
  if (list) {
    const chosen = numberAt(list, 'result') ?? numberAt(list, 'default') ?? 0
    return attributeOf(childrenOf(list, 'listEntry')[chosen], 'val') ?? ''
  }
  return DRAWN_FIELDS.test(instruction.trim()) ? `{${instruction.trim()}}` : ''
}
