/** Text directly inside these is the white space between rows and cells: a span there would become a cell. */
const TABLE_STRUCTURE = 'table, thead, tbody, tfoot, tr, colgroup'

/**
 * Wraps a range of an element's text in spans, one for each stretch of like formatting. Everything else in the
 * element stays: pictures, line breaks, the marks of other differences. Offsets don't count line feeds, which
 * are taken out. A range without text gets one empty span.
 */
export function wrapText(element: Element, range: readonly [number, number], createSpan: (text: string) => Element) {
  const texts = textNodesOf(element)
  for (const text of texts) if (text.data.includes('\n')) text.data = text.data.replaceAll('\n', '')
  const start = Math.max(Math.min(...range), 0)
  const end = Math.max(...range, 0)

  let wrapped = false
  let offset = 0
  for (const text of texts) {
    const [from, to] = [start - offset, Math.min(end - offset, text.length)]
    offset += text.length
    const holdsRange = start === end ? !wrapped && start < offset : Math.max(from, 0) < to
    if (!holdsRange || text.parentElement?.matches(TABLE_STRUCTURE)) continue

    const piece = text.data.slice(Math.max(from, 0), Math.max(to, 0))
    const [before, after] = [text.data.slice(0, Math.max(from, 0)), text.data.slice(Math.max(to, 0))]
    const span = createSpan(piece)
    span.textContent = piece
    text.replaceWith(...[before, span, after].filter(Boolean))
    wrapped = true
  }
  if (!wrapped) element.append(createSpan(''))
}

function textNodesOf(element: Element): Text[] {
  return [...element.childNodes].flatMap((child) => {
    if (child instanceof Text) return [child]
    return child instanceof Element ? textNodesOf(child) : []
  })
}
