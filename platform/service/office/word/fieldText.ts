import type { Element } from '@xmldom/xmldom'
import { PAGE_FIELDS, type PageField } from '../../documents/WordSection'
import { attributeOf, childOf, childrenOf, numberAt, switchAt } from '../xmlElements'

/** Word draws these from their instruction and stores no result. */
const DRAWN_FIELDS = /^(SYMBOL|EQ|LISTNUM|AUTONUM\w*)\b/i
/** Of these it shows the text behind the name of what they start or lead to: "[Enter a name]", the number of an equation. */
const BUTTON = /^(?:MACROBUTTON|GOTOBUTTON)\s+\S+/i
const FORMAT_SWITCH = /\\\*\s*\w+/g

/** The number of pages is typesetting in a header or footer. In the text it is a statement. */
export function pageFieldOf(instruction: string, isInMargin: boolean): PageField | undefined {
  const name = instruction.trim().split(/\W/, 1)[0].toUpperCase()
  return (isInMargin ? PAGE_FIELDS : PAGE_FIELDS.slice(0, 1)).find((field) => field === name)
}

export interface FieldCode {
  instruction: string
  /** That of a button ends with the text that this shows. */
  isHidden?: boolean
  /** The state of a form's check box or list. */
  form?: Element
}

/** What a field without a stored result shows. */
export function fieldText({ instruction, isHidden, form }: FieldCode): string {
  const [box, list] = [childOf(form, 'checkBox'), childOf(form, 'ddList')]
  if (box) return (switchAt(box, 'checked') ?? switchAt(box, 'default')) ? '☒' : '☐'
  if (list) {
    const chosen = numberAt(list, 'result') ?? numberAt(list, 'default') ?? 0
    return attributeOf(childrenOf(list, 'listEntry')[chosen], 'val') ?? ''
  }
  const code = instruction.trim()
  if (BUTTON.test(code)) return isHidden ? '' : code.replace(BUTTON, '').replace(FORMAT_SWITCH, '').trim()
  return DRAWN_FIELDS.test(code) ? `{${code}}` : ''
}
