import { t } from '@/base/i18n'
import { isEdition } from '@/session/edition'
import { featurePerimeter } from '@/session/perimeters'
import { CHILDREN_TYPE, type DiffOption } from './DiffOption'

const HEADER_FOOTER = 'ignore_header_footer'
const FONT_GROUP = 'fontStyle'

const plain = (field: string, label: string, tip: string): DiffOption => ({ field, label, tip, default: true })

export const OCR_DIFF_CONFIG: readonly DiffOption[] = [
  plain(HEADER_FOOTER, t('页眉页脚'), t('保留页眉页脚的差异')),
  plain('ignore_punctuations', t('保留标点符号的差异'), t('保留两个文档中的标点符号、字符括号等差异')),
  plain('ignore_case', t('保留字母大小写的差异'), t('保留两个文档中英文字母大小写的差异')),
  plain('ignore_chapt_numbers', t('保留章节序号的差异'), t('保留两个文档中因为章节内容的改动而引起序号差异')),
  plain('ignore_chapter_title', t('保留章节标题的差异'), t('保留两个文档中的章节新增、删除和改动差异')),
  plain('ignore_diff_on_toc_page', t('保留文档目录的差异'), t('保留两个文档中目录的差异')),
  {
    field: FONT_GROUP,
    label: t('保留字体格式的差异'),
    tip: t('保留两个文档中字体格式的差异，包括字体和加粗'),
    children: [
      {
        field: 'fontname',
        type: CHILDREN_TYPE.SELECT,
        default: 'simsun',
        children: [
          { value: 'simsun', label: t('宋体') },
          { value: 'kaiti', label: t('楷体') },
        ],
      },
      { field: 'fontstyle', type: CHILDREN_TYPE.CHECK, default: 'bold', value: 'bold', label: t('加粗') },
    ],
  },
]

export const NUMBER_DIFF_CONFIG = plain('ignore_arabic_numeral', t('保留数字差异'), t('保留两个文档中数字的差异'))

export const CATALOG_LEEVEL_CONFIG = plain(
  'ignore_catalog_level',
  t('保留章节层级差异'),
  t('保留两个文档中相同内容章节层级的变更'),
)

/** The fields whose value is a map of child fields. */
export const OCR_HAS_CHILDREN_CONFIG: readonly string[] = [FONT_GROUP]

/** What the public editions keep unless the user says otherwise. */
export const DEFAULT_VISIBLE_DIFF_FIELDS: readonly string[] = [
  'ignore_punctuations',
  'ignore_case',
  'ignore_diff_on_toc_page',
]

function isOfferedByEdition({ field }: DiffOption): boolean {
  if (isEdition('SAMBRO')) return DEFAULT_VISIBLE_DIFF_FIELDS.includes(field)
  if (isEdition('ORBEL')) return field !== HEADER_FOOTER && field !== CATALOG_LEEVEL_CONFIG.field
  return !(isEdition('NORU') && field === FONT_GROUP)
}

/** The options of this edition and server, in the order shown. */
export function listDiffOptions(): DiffOption[] {
  const options = OCR_DIFF_CONFIG.map((option) =>
    option.field === HEADER_FOOTER ? { ...option, disabled: !featurePerimeter.enableIgnoreHeaderFooter() } : option,
  )
  if (featurePerimeter.enableCatalogLevelSet()) options.splice(-1, 0, CATALOG_LEEVEL_CONFIG)
  if (featurePerimeter.enableOcrNumberDiffConfig()) options.splice(-2, 0, NUMBER_DIFF_CONFIG)
  return options.filter(isOfferedByEdition)
}
