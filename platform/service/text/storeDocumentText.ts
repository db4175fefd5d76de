import { tokenizeLines } from '../documents/pdf/tokenizeLines'
import type { ReadDocument } from '../documents/ReadDocument'
import { inOneColumn, union } from '../documents/rectMaps'
import { isPicture, type PlacedChar, type Token } from '../documents/Token'
import { writeFileDurably } from '../storage/writeDurably'
import { type DocumentText, placesPathOf, type TextBlock, textPathOf } from './DocumentText'
import { spellOut, type TextChar, TextWriter } from './TextWriter'
import { writeTable } from './writeTable'

/** Keeps a PDF's blocks and characters beside its upload. A document without pages has none. */
export function storeDocumentText(path: string, document: ReadDocument): void {
  if (document.pages.length === 0) return
  const { places, ...text } = toDocumentText(document)
  writeFileDurably(placesPathOf(path), places)
  writeFileDurably(textPathOf(path), JSON.stringify(text))
}

export function toDocumentText({ body, pages, runningLines }: ReadDocument): DocumentText {
  const writer = new TextWriter()
  const tables = new Set()
  for (const { kind, tokens, table } of body) {
    if (!table) writeParagraph(writer, tokens, typeOf(kind, tokens))
    else if (!tables.has(table)) writeTable(writer, table)
    tables.add(table)
  }

  // The body leaves out what recurs: headers, footers, page numbers, a table's head on its later pages. Such
  // a head counts as a page header: it is read before the rows, and is nothing to compare by itself.
  for (const [page, { blocks }] of pages.entries()) {
    for (const line of blocks.flatMap(({ lines }) => lines)) {
      const chars = line.chars.filter(({ box }) => !writer.written.has(box))
      if (chars.every(({ text }) => text.trim() === '')) continue
      const zone = runningLines?.get(line) ?? 'page_header'
      writeParagraph(writer, tokenizeLines([{ page, line: { ...line, chars } }]), zone)
    }
  }
  return writer.finish()
}

function typeOf(kind: string, tokens: readonly Token[]): TextBlock['type'] {
  if (tokens.every(isPicture)) return 'image'
  return kind === 'title' ? 'title' : 'paragraph'
}

/** Writes a paragraph, with one block for each page or column that it reaches. */
function writeParagraph(writer: TextWriter, tokens: readonly Token[], type: TextBlock['type']): void {
  const parts: { outline: PlacedChar; chars: TextChar[] }[] = []
  for (const char of spellOut(tokens)) {
    const part = parts.at(-1)
    if (part && inOneColumn(part.outline, char)) {
      part.outline.box = union(part.outline.box, char.box)
      part.chars.push(char)
    } else {
      parts.push({ outline: { ...char }, chars: [char] })
    }
  }
  for (const [
    index,
    {
      outline: { page, box },
      chars,
    },
  ] of parts.entries()) {
    const continued = index > 0 && parts[index - 1].outline.page !== page
    writer.blocks.push({ type, page, outline: box, continued, ...writer.write(chars) })
  }
  writer.breakLine()
}
