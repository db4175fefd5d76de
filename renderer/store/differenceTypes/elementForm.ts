import { DIFF_TYPE } from './typeKeys'

// Most type keys are an element, a change and optional font markers: "chars_change_kaiti_bold".

const ELEMENTS = new Map([
  ['para', { text: '段落', category: DIFF_TYPE.PARAGRAPH, order: 1 }],
  ['table', { text: '表格', category: DIFF_TYPE.TABLE, order: 2 }],
  ['chars', { text: '段落文字', category: DIFF_TYPE.PARAGRAPH, order: 3 }],
  ['line', { text: '表格行', category: DIFF_TYPE.TABLE, order: 4 }],
  ['cells', { text: '单元格', category: DIFF_TYPE.TABLE, order: 5 }],
])

const CHANGES = new Map([
  ['insert', { text: '新增', order: 1 }],
  ['delete', { text: '删除', order: 2 }],
  ['change', { text: '改动', order: 3 }],
  ['replace', { text: '改动', order: 4 }],
])

/** Puts the special types behind all element types. */
const UNKNOWN_ORDER = 10

export function getDiffTypeSortKey(type: string): number {
  const [element, change] = type.split('_')
  return (ELEMENTS.get(element)?.order ?? UNKNOWN_ORDER) * 10 + (CHANGES.get(change)?.order ?? UNKNOWN_ORDER)
}

export function getFontMarkers(type: string) {
  return { hasKaiti: type.includes('_kaiti'), hasSimsun: type.includes('_simsun') }
}

export function isFontDiffType(type: string): boolean {
  const { hasKaiti, hasSimsun } = getFontMarkers(type)
  return hasKaiti || hasSimsun
}

/** Category and untranslated text of a key; nothing when it does not begin with an element. */
export function describeElementForm(type: string): { category: string; text: string } | undefined {
  const [elementKey, changeKey] = type.split('_')
  const element = ELEMENTS.get(elementKey)
  if (!element) return undefined

  const { hasKaiti, hasSimsun } = getFontMarkers(type)
  const bold = type.includes('_bold') ? '加粗' : ''
  const fonts = (hasKaiti ? `(楷体${bold})` : '') + (hasSimsun ? `(宋体${bold})` : '')
  return { category: element.category, text: element.text + (CHANGES.get(changeKey)?.text ?? '') + fonts }
}
