import { entriesOf, itemsOf, KIND, numberOf, type PdfDictionary, type PdfValue, textOf } from '../objects/PdfValue'

/** The entries from which an appearance is made. */
const LOOK_KEYS = ['Rect', 'QuadPoints', 'L', 'Vertices', 'InkList', 'C', 'CA', 'BS', 'LE', 'Name', 'QELGrid']
/** Numbers come back from the viewer rounded anew. This is less than one step of a colour, 1/255. */
const TOLERANCE = 0.001

/** Whether writing `wanted` into an annotation that has the `present` entries would make it look different. */
export function changesLook(present: PdfDictionary, wanted: PdfDictionary): boolean {
  return LOOK_KEYS.some((key) => differs(present[key], wanted[key]))
}

/** Whether an entry changes. What `wanted` leaves out stays as it is, and an empty name or list is the same as none. */
function differs(present?: PdfValue, wanted?: PdfValue): boolean {
  switch (wanted?._type) {
    case undefined:
      return false
    case KIND.number: {
      const number = numberOf(present)
      return number === undefined || Math.abs(number - wanted.data) > TOLERANCE
    }
    case KIND.array: {
      const [before, after] = [itemsOf(present), itemsOf(wanted)]
      return before.length !== after.length || after.some((item, index) => differs(before[index], item))
    }
    case KIND.dictionary:
      return Object.entries(entriesOf(wanted)).some(([key, value]) => differs(entriesOf(present)[key], value))
    default:
      return (textOf(present) ?? '') !== (textOf(wanted) ?? '')
  }
}
