import { getDiffTypeDetail } from '@/store/differenceTypes'

export interface IconInfo {
  /** The sprite's name for it. */
  name: string
  color: string
  /** The letters to draw where the sprite has no picture. */
  sign?: string
}

const INHERIT = 'inherit'
const CHANGE_COLOR = '#DB1616'
const FONT_CHANGE_COLOR = '#67B502'

const ICONS_BY_TYPE = new Map<string, IconInfo>([
  ['company_abbreviation', { name: 'company_abbreviation', color: '#F6AB2F' }],
  ['repeat-check', { name: 'icon-repeat-check', color: '#E6492D' }],
  ['faulty_wording', { name: 'icon-faulty-wording', color: '#F6AB2F' }],
  ['format_check', { name: 'icon-format-check', color: '#6576DB' }],
  ['date_check', { name: 'icon-date-check', color: INHERIT }],
])

/** Change words and whole types that are drawn as a replacement. */
const REPLACEMENTS = new Set([
  'change',
  'replace',
  'document_catalog_level',
  'document_catalog_page',
  'chapter_numeral',
  'arabic_numeral',
  'punctuation',
])

const SIGNS = new Map([
  ['case', 'Aa'],
  ['format', 'F'],
])

/** The icon of a difference type. With a `theme`, plain changes get that theme's ready-coloured pictures. */
export function iconInfo(diffType: string, theme?: 'light' | 'dark'): IconInfo {
  const own = ICONS_BY_TYPE.get(diffType)
  if (own) return own

  const { diff, hasKaiti, hasSimsun } = getDiffTypeDetail(diffType)
  const change = REPLACEMENTS.has(diff) || REPLACEMENTS.has(diffType) ? 'replace' : diff
  const name = `icon-${change}`
  if (!['insert', 'delete', 'replace'].includes(change)) return { name, color: INHERIT, sign: SIGNS.get(change) }
  if (hasKaiti || hasSimsun) return { name, color: FONT_CHANGE_COLOR }
  return theme ? { name: `${name}-${theme}`, color: INHERIT } : { name, color: CHANGE_COLOR }
}
