import type { Layer } from '../EngineBindings'
import { entriesOf, itemsOf, objectKey, objectNumberOf, type PdfValue, targetOf, textOf } from './PdfValue'
import type { SavedObjects } from './SavedObjects'

/** The document's optional content groups, each as visible as its default configuration says. */
export function readLayers(objects: SavedObjects): Layer[] {
  const entries = (value?: PdfValue) => entriesOf(objects.resolve(value))
  const ids = (list?: PdfValue) =>
    itemsOf(objects.resolve(list))
      .flatMap((item) => targetOf(item) ?? [])
      .map(objectNumberOf)

  const properties = entries(entries(objects.trailer.Root).OCProperties)
  const defaults = entries(properties.D)
  const on = new Set(ids(defaults.ON))
  const off = new Set(ids(defaults.OFF))
  const othersVisible = textOf(defaults.BaseState) !== 'OFF'

  return ids(properties.OCGs).map((id) => ({
    id,
    name: textOf(objects.resolve(entriesOf(objects.get(id)).Name)) ?? '',
    visible: !off.has(id) && (othersVisible || on.has(id)),
  }))
}

/** Whether these layers show the object, which may name one of them, or a rule over several. */
export function isShownBy(layers: readonly Layer[], objects: SavedObjects, objectNumber: number): boolean {
  const find = (reference?: PdfValue) => layers.find(({ id }) => objectKey(id) === targetOf(reference))
  const membership = entriesOf(objects.get(objectNumber)).OC
  const own = find(membership)
  if (own) return own.visible

  const { OCGs, P } = entriesOf(objects.resolve(membership))
  const states = [OCGs, ...itemsOf(objects.resolve(OCGs))].flatMap((reference) => find(reference)?.visible ?? [])
  const policy = textOf(P) ?? 'AnyOn'
  const wanted = policy.endsWith('On')
  return states.length === 0 || (policy.startsWith('All') ? !states.includes(!wanted) : states.includes(wanted))
}
