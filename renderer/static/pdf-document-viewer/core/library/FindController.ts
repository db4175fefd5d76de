import { range } from 'lodash-es'
import { PDFFindController } from './viewerComponents'

/**
 * Chinese and Japanese have no spaces between words, but the library reads one wherever a line is stretched, and beside a
 * number.
 */
const SPACE_THAT_IS_NONE = /(?<=[\p{Script=Han}\u3040-\u30ff]) | (?=[\p{Script=Han}\u3040-\u30ff])/gu

const closeUp = (text: string) => text.replace(SPACE_THAT_IS_NONE, '')

/** Finds "100万元" where the page's text has "100 万 元", and the other way round. */
export class FindController extends PDFFindController {
  override match(query: string | string[], pageContent: string, pageIndex: number) {
    const closedQuery = typeof query === 'string' ? closeUp(query) : query.map(closeUp)
    const matches = super.match(closedQuery, closeUp(pageContent), pageIndex)
    // A query may end in a space, and a space may be all that parts a whole word from the next.
    const asWritten = super.match(query, pageContent, pageIndex)
    if (!matches || matches.length <= (asWritten?.length ?? 0)) return asWritten
    const spaces = new Set(Array.from(pageContent.matchAll(SPACE_THAT_IS_NONE), ({ index }) => index))
    const places = range(pageContent.length).filter((place) => !spaces.has(place))
    return matches.map(({ index, length }) => {
      const start = places[index]
      return { index: start, length: places[index + length - 1] - start + 1 }
    })
  }
}
