import type { CompareConfig } from '@/session/protocol/CompareConfig'
import { ApiError } from '../base/ApiError'

type NamedPair = { name1?: string; name2?: string }

export const isPdf = (name = '') => /\.pdf$/i.test(name)
export const isWord = (name = '') => /\.docx$/i.test(name)
export const isWorkbook = (name = '') => /\.xlsx$/i.test(name)

/** Word documents and workbooks are always shown as HTML. */
export const renderModeOf = (name?: string) => (isWord(name) || isWorkbook(name) ? 'html' : 'pdf')

export const renderModesOf = ({ name1, name2 }: NamedPair, isReversed = false) => ({
  file1_render_mode: renderModeOf(isReversed ? name2 : name1),
  file2_render_mode: renderModeOf(isReversed ? name1 : name2),
})

/** For the calls that need a PDF: gives the file back, or refuses it. */
export function asPdf<File extends { name: string }>(file: File): File {
  if (!isPdf(file.name)) throw new ApiError(409, `“${file.name}”不是 PDF 文档，不支持此操作`)
  return file
}

/** The client chooses its result page by these two keys, so they tell how the pair is shown, not what was asked for. */
export function shownConfig(pair: NamedPair & { config: CompareConfig }): CompareConfig {
  const { compare_result_mode, is_html_compare, ...options } = pair.config
  const isHtml = [pair.name1, pair.name2].every((name) => renderModeOf(name) === 'html')
  return isHtml ? { ...options, compare_result_mode: 'html', is_html_compare } : options
}

/** Beside the upload at `path` lie its HTML and, for the left one of two Word documents, their revision. */
export const htmlPathOf = (path: string) => `${path}.html`
export const revisionPathOf = (path: string) => `${path}.revision.json`
