import { escape as escapeHtml } from 'lodash-es'
import type { Run, TextFormat } from './OfficeDocument'

/** The most that the pictures of one document take, in bytes. Further ones are shown by their label. */
const MOST_PICTURE_BYTES = 24 * 1024 ** 2

const TAGS: [applies: (format: TextFormat) => unknown, open: string, close: string][] = [
  [({ isBold }) => isBold, '<b>', '</b>'],
  [({ isItalic }) => isItalic, '<i>', '</i>'],
  [({ isUnderlined }) => isUnderlined, '<u>', '</u>'],
  [({ isStruck }) => isStruck, '<s>', '</s>'],
  [({ script }) => script === 'raised', '<sup>', '</sup>'],
  [({ script }) => script === 'lowered', '<sub>', '</sub>'],
  [({ isHidden }) => isHidden, '<span class="office-hidden" title="隐藏文字">', '</span>'],
]

/**
 * A run's text as the page will hold it, character for character, so that offsets agree. What an HTML parser would
 * drop or change, and what nobody can see, is settled here.
 */
export function shownText(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .replace(/[\u00ad\u200b\u2060\ufeff]/g, '')
    .replace(/(?![\t\n])[\p{Cc}\p{Cs}]/gu, '\ufffd')
}

/** An address, or a line for a pen. In a table it may break here, or it would make the whole page wider than its pane. */
const LONG_WORD = /[!-~]{20}(?=[!-~]{4})/g

/** A text as HTML. The client does not count line feeds, so a blank stands for each. */
const textHtml = (text: string) =>
  escapeHtml(text.replace(LONG_WORD, '$&\v')).replaceAll('\v', '<wbr>').replaceAll('\n', ' <br>')

/** Gives the function that writes the runs of one document as HTML. */
export function createRunsHtml() {
  let pictureBytes = 0

  function runHtml({ text, format, object }: Run): string {
    const html = textHtml(shownText(text))
    if (!object)
      return TAGS.reduce((inner, [applies, open, close]) => (applies(format) ? open + inner + close : inner), html)
    const { picture } = object
    if (!picture || pictureBytes + picture.bytes.length > MOST_PICTURE_BYTES)
      return `<span class="office-object">${html}</span>`

    pictureBytes += picture.bytes.length
    const source = `data:${picture.type};base64,${Buffer.from(picture.bytes).toString('base64')}`
    const width = picture.width ? ` width="${Math.round(picture.width)}"` : ''
    return `<span class="office-picture"><img src="${source}" alt=""${width}><span>${html}</span></span>`
  }

  return (runs: readonly Run[]) => runs.map(runHtml).join('')
}
