import pdf from './images/pdf.svg'
import picture from './images/picture.svg'
import word from './images/word.svg'
import workbook from './images/workbook.svg'

const FILE_ICON_MAP = new Map(
  Object.entries({
    pdf,
    doc: word,
    docx: word,
    wps: word,
    xls: workbook,
    xlsx: workbook,
    png: picture,
    jpg: picture,
    jpeg: picture,
  }),
)

/** The image for an extension in lower case, or the empty text. */
export function getFileIconSrc(suffix: string): string {
  return FILE_ICON_MAP.get(suffix) ?? ''
}
