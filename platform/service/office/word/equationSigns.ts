import type { Element } from '@xmldom/xmldom'
import type { TextFormat } from '../OfficeDocument'
import { valueAt } from '../xmlElements'

/** How one element of an equation is written on a line. */
export interface EquationSigns {
  before?: string
  after?: string
  script?: TextFormat['script']
}

function isFirstOfItsName({ localName, previousSibling }: Element): boolean {
  for (let node = previousSibling; node; node = node.previousSibling) if (node.localName === localName) return false
  return true
}

/** Fractions, roots, brackets and sums are drawn by their elements: without these signs 1/23 and 12/3 would read alike. */
export function equationSigns(element: Element): EquationSigns {
  const bracketed = (element.textContent?.trim().length ?? 0) > 1 ? ['(', ')'] : ['', '']
  switch (element.localName) {
    case 'num':
      return { before: bracketed[0], after: `${bracketed[1]}/` }
    case 'den':
      return { before: bracketed[0], after: bracketed[1] }
    case 'sup':
    case 'deg':
      return { script: 'raised' }
    case 'sub':
    case 'lim':
      return { script: 'lowered' }
    case 'nary':
      return { before: valueAt(element, 'naryPr', 'chr') ?? '∫' }
    case 'acc':
      return { after: valueAt(element, 'accPr', 'chr') ?? '\u0302' }
    case 'd':
      return { before: valueAt(element, 'dPr', 'begChr') ?? '(', after: valueAt(element, 'dPr', 'endChr') ?? ')' }
    case 'mr':
      return { before: isFirstOfItsName(element) ? '' : '; ' }
    case 'e':
      if (element.parentNode?.localName === 'rad') return { before: `√${bracketed[0]}`, after: bracketed[1] }
      return { before: isFirstOfItsName(element) ? '' : ', ' }
    default:
      return {}
  }
}
