import type { Layer } from '../EngineBindings'
import { numberOf, objectNumberOf, targetOf } from '../objects/PdfValue'
import { SavedObjects } from '../objects/SavedObjects'

/**
 * What to append to a saved document so that these layers are on and off. Each layer's object is written anew with a
 * view state, which outranks the document's own configuration.
 */
export function layerUpdate(saved: Uint8Array, layers: readonly Layer[]): Uint8Array {
  const { trailer, tableOffset } = new SavedObjects(saved)
  let objects = '\n'
  let table = 'xref\n'
  for (const { id, visible } of layers.filter(({ id }) => Number.isInteger(id) && id > 0)) {
    table += `${id} 1\n${String(saved.length + objects.length).padStart(10, '0')} 00000 n \n`
    objects += `${id} 0 obj\n<</Type/OCG/Name()/Usage<</View<</ViewState/${visible ? 'ON' : 'OFF'}>>>>>>\nendobj\n`
  }
  const root = objectNumberOf(targetOf(trailer.Root) ?? '')
  const end = `trailer\n<</Size ${numberOf(trailer.Size)}/Root ${root} 0 R/Prev ${tableOffset}>>\n`
  return new TextEncoder().encode(`${objects}${table}${end}startxref\n${saved.length + objects.length}\n%%EOF\n`)
}
