/*
 * Turns a difference's type key into its category, text, change word and font flags. Look-alikes
 * are tried first, then the special types, then the element form; a key that fits none has no
 * category, and its text is the given one, its catalogue name or empty.
 */
import { t } from '@/base/i18n'
import { CATEGORIES_NAME } from './categories'
import { describeElementForm, getFontMarkers } from './elementForm'
import { DIFF_TYPE, HEADER_FOOTER_TYPES, MULTI_DIFF_TYPE_CATEGORY, REPEAT_CHECK_TYPE } from './typeKeys'

export interface DiffTypeDetail {
  type: string
  /** The filter category, where the type belongs to one. */
  category?: string
  /** Ready to show. */
  text: string
  /** The change word, which names the difference's icon. */
  diff: string
  hasKaiti: boolean
  hasSimsun: boolean
}

/**
 * The last entry adds the bare keys change, delete and insert, each a category of its own.
 */
const TYPES_THAT_ARE_CATEGORIES = [
  DIFF_TYPE.DOCUMENT_CATALOG_LEVEL,
  DIFF_TYPE.DOCUMENT_CATALOG_PAGE,
  DIFF_TYPE.CHAPTER_NUMERAL,
  DIFF_TYPE.FAULTY_WORDING,
  DIFF_TYPE.FORMAT_CHECK,
  DIFF_TYPE.ARABIC_NUMERAL,
  DIFF_TYPE.PUNCTUATION,
  DIFF_TYPE.LETTER_CASE,
  REPEAT_CHECK_TYPE.COMPANY_ABBREVIATION,
  ...Object.keys(MULTI_DIFF_TYPE_CATEGORY),
]

/**
 * A Map finds nothing for inherited names such as "constructor", where a plain object would.
 */
const SPECIAL_TYPE_CATEGORIES = new Map<string, string>([
  ...TYPES_THAT_ARE_CATEGORIES.map((type) => [type, type] as const),
  ...HEADER_FOOTER_TYPES.map((type) => [type, DIFF_TYPE.HEADER_FOOTER] as const),
  [DIFF_TYPE.CHAPTER_TITLE_INSERT, DIFF_TYPE.CHAPTER_TITLE],
  [DIFF_TYPE.CHAPTER_TITLE_DELETE, DIFF_TYPE.CHAPTER_TITLE],
  [DIFF_TYPE.CHAPTER_TITLE_REPLACE, DIFF_TYPE.CHAPTER_TITLE],
  [DIFF_TYPE.DATE_CHECK, DIFF_TYPE.FORMAT_CHECK],
])

/** `text` replaces the name of a special type, untranslated. Element types and look-alikes keep their own. */
export function getDiffTypeDetail(type: string, text = ''): DiffTypeDetail {
  const common = { type, ...getFontMarkers(type) }
  if (type.startsWith(DIFF_TYPE.SIMILAR)) {
    return { ...common, category: DIFF_TYPE.SIMILAR, text: t('形近字'), diff: DIFF_TYPE.SIMILAR }
  }

  const parts = type.split('_')
  const category = SPECIAL_TYPE_CATEGORIES.get(type)
  // Special keys vary in length, so the last word counts: chapter_title_insert gives "insert".
  if (category) return { ...common, category, text: text || nameOf(type), diff: parts[parts.length - 1] }

  // Font markers may follow the change, so the second word counts: chars_change_kaiti_bold gives
  // "change". A key without an underscore, such as "equal", stands for itself.
  const diff = parts[1] ?? type
  const element = describeElementForm(type)
  if (element) return { ...common, category: element.category, text: t(element.text), diff }
  return { ...common, text: text || nameOf(type), diff }
}

function nameOf(type: string): string {
  return Object.hasOwn(CATEGORIES_NAME, type) ? t(CATEGORIES_NAME[type]) : ''
}
