import type { Element } from '@xmldom/xmldom'
import type { OfficePicture } from '../OfficeDocument'
import { attributeOf, childOf, childrenOf } from '../xmlElements'

/** What gives a picture other colours. */
const TINTS = ['duotone', 'tint', 'hsl', 'clrRepl', 'clrChange', 'grayscl', 'biLevel']
const OLDER_TINTS = ['grayscale', 'bilevel', 'chromakey']
/** What only makes it brighter or paler, such as a watermark. */
const FADINGS = ['lum', 'alphaModFix']
const OLDER_FADINGS = ['gain', 'blacklevel', 'gamma']

/** Thousandths of a percent, a percentage, a share, or with an "f" 65536ths of one. */
function shareOf(written: string | undefined, unit: number): number {
  const share = Number.parseFloat(written ?? '0')
  if (written?.endsWith('%')) return share / 100
  return share / (written?.endsWith('f') ? 65_536 : unit)
}

/** The shares of a picture that are cut off: left, top, right, bottom. */
function cutOffOf(picture: Element): number[] | undefined {
  const cut = childrenOf(picture.parentNode as Element).find(({ localName }) => localName === 'srcRect')
  if (cut) return ['l', 't', 'r', 'b'].map((side) => shareOf(attributeOf(cut, side), 100_000))
  const older = ['cropleft', 'croptop', 'cropright', 'cropbottom'].map((side) => attributeOf(picture, side))
  return older.some(Boolean) ? older.map((side) => shareOf(side, 1)) : undefined
}

function recoloringOf(picture: Element): OfficePicture['recoloring'] {
  const isTinted =
    TINTS.some((name) => childOf(picture, name)) || OLDER_TINTS.some((name) => attributeOf(picture, name))
  if (isTinted) return 'tinted'
  const isFaded =
    FADINGS.some((name) => childOf(picture, name)?.attributes.length) ||
    OLDER_FADINGS.some((name) => attributeOf(picture, name))
  return isFaded ? 'faded' : undefined
}

/** Whether an older picture has its own place on the page, or on a drawing. */
export const hasOwnPlace = (picture: Element): boolean =>
  /position:\s*absolute/.test(attributeOf(picture.parentNode as Element, 'style') ?? '')

/** How a document shows a picture, from the element that refers to its file. */
export const pictureSettings = (picture: Element): Pick<OfficePicture, 'cutOff' | 'recoloring'> => ({
  cutOff: cutOffOf(picture),
  recoloring: recoloringOf(picture),
})
