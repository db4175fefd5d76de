import { compareDocuments } from '@platform/service/compare/compareDocuments'
import type { ReadDocument } from '@platform/service/documents/ReadDocument'
import { readPair } from '@platform/service/office/readPair'
import { DOMParser } from '@xmldom/xmldom'
import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'

/** The text of each node of a document's HTML. */
function nodeTexts(document: ReadDocument): Map<string | null, string> {
  const html = 'html' in document ? document.html : ''
  const elements = new DOMParser().parseFromString(`<div>${html}</div>`, 'text/html').getElementsByTagName('*')
  return new Map([...elements].map((element) => [element.getAttribute('data-zqdid'), element.textContent ?? '']))
}

/** Compares two files as the worker does. `marks` tells what a reader of the HTML sees marked: type, left, right. */
export async function compareOfficeFiles(left: Uint8Array, right: Uint8Array, names = ['a.docx', 'b.docx']) {
  const documents = await readPair(names, async (file, reader) => reader([left, right][file - 1], names[file - 1]))
  const result = compareDocuments(...documents)
  const texts = { left: nodeTexts(documents[0]), right: nodeTexts(documents[1]) }

  function marked(record: DiffRecord, side: Side): string {
    const nodes = (record[side] ?? []).map(({ node_id, highlights, after }) => {
      const text = texts[side].get(String(node_id))
      if (text === undefined) throw new Error(`No node ${node_id} on the ${side}`)
      if (after !== undefined) return `${after ? 'after' : 'before'} ${text.slice(0, 8)}`
      return highlights?.map((range) => text.slice(...range)).join('…') ?? text
    })
    return nodes.join('…')
  }

  const marks = result.differences.map((record) => [
    record.sub_diff_type ?? record.type,
    marked(record, 'left'),
    marked(record, 'right'),
  ])
  return { documents, result, marks }
}
