import type { IndexPair } from '@engine/commands/results'
import { type ElementBlockInfo, PAGE_BLOCK_TYPE } from '@engine/ElementBlockInfo'
import { chunk, range } from 'lodash-es'
import { LibraryPageProxy } from '../library/libraryProxies'
import type { TextService } from '../SelectTextService'
import type { TormelTransport } from '../TormelTransport'
import type { Rect } from '../viewerUtils'
import { type CharInfo, type EachCharInfo, repairSpaceRect, toEachCharInfos } from './charInfos'
import { isPastCharMiddle } from './isPastCharMiddle'
import { findUprightRotation, turnRect } from './uprightText'

/** How far from a point, in points, a character still counts as lying under it. */
const POINT_TOLERANCE = 10
/** This many characters tell which way their line runs. */
const DIRECTION_SAMPLE = 4
/** Sending the requests for all characters of a long paragraph in one go would hold up the window. */
const CHARS_AT_ONCE = 200

/**
 * The questions that a page answers about its text. Ranges of characters are [start, end); points and
 * rects are in points of the unrotated page, origin top left.
 */
export abstract class PageTextQueries extends LibraryPageProxy {
  /** Null until `getCharCount` has answered once. */
  charCount: number | null = null

  abstract get selectTextService(): TextService
  abstract get pdfiumTransport(): TormelTransport

  protected get pageIndex(): number {
    return this.pageNumber - 1
  }

  async getCharCount(): Promise<number> {
    this.charCount ??= await this.selectTextService.getCountChars(this.pageIndex)
    return this.charCount
  }

  async getRangeText(index: number, count: number, withNewline = false): Promise<string> {
    return this.selectTextService.getText({ pageIndex: this.pageIndex, index, count, withNewline })
  }

  async getRangeRects(index: number, count: number): Promise<Rect[]> {
    return this.selectTextService.getRects({ pageIndex: this.pageIndex, index, count })
  }

  async getSentenceCharRange(startIndex: number): Promise<IndexPair> {
    return this.selectTextService.getExpandSentence({ pageIndex: this.pageIndex, startIndex })
  }

  async getElementBlockCharRange(startIndex: number): Promise<IndexPair> {
    return this.selectTextService.selectTextInElementBlock({ pageIndex: this.pageIndex, startIndex })
  }

  /** Two requests for each character: meant for one block or one selection, not for a page. */
  async getEachCharInfosByIdxRange(start: number, end: number): Promise<CharInfo[]> {
    const readChar = async (index: number) => {
      const [text, rects] = await Promise.all([this.getRangeText(index, 1), this.getRangeRects(index, 1)])
      return { index, text, rects }
    }
    const infos: CharInfo[] = []
    for (const batch of chunk(range(start, end, 1), CHARS_AT_ONCE))
      infos.push(...(await Promise.all(batch.map(readChar))))
    return infos
  }

  repairSpaceRect(infos: readonly CharInfo[]): CharInfo[] {
    return repairSpaceRect(infos)
  }

  async getEachCharInfo([start, end]: Readonly<IndexPair>, repairSpace = false): Promise<EachCharInfo[]> {
    const infos = await this.getEachCharInfosByIdxRange(start, end)
    return toEachCharInfos(repairSpace ? this.repairSpaceRect(infos) : infos)
  }

  getElementBlockInfos(): Promise<ElementBlockInfo[]> {
    return this.pdfiumTransport.getElementBlockInfos(this.pageIndex)
  }

  async getSentenceCountByIndexes(start: number, end: number): Promise<number> {
    return this.selectTextService.getSentenceCountInText(await this.getRangeText(start, end - start))
  }

  async getElementBlockIndexesByPoint(
    x: number,
    y: number,
    xTolerance = POINT_TOLERANCE,
    yTolerance = POINT_TOLERANCE,
  ): Promise<IndexPair> {
    const [index] = await this.getNearPointIndexes(x, y, xTolerance, yTolerance)
    return this.getElementBlockCharRange(index)
  }

  async getExpandSentenceIndexesByPoint(x: number, y: number): Promise<IndexPair> {
    const [index] = await this.getNearPointIndexes(x, y)
    return this.getSentenceCharRange(index)
  }

  /** The caret's place: a point on the far half of a character, mostly the right one, counts as lying after it. */
  async getNearPointExactIndexes(
    x: number,
    y: number,
    xTolerance = POINT_TOLERANCE,
    yTolerance = POINT_TOLERANCE,
  ): Promise<IndexPair> {
    const pair = await this.getNearPointIndexes(x, y, xTolerance, yTolerance)
    const [index, other] = pair
    if (index !== other || index < 0) return pair
    const rects = await this.getRangeRects(index, DIRECTION_SAMPLE)
    if (!rects.length) return pair
    const rotation = findUprightRotation(rects, this.rotate)
    const [uprightX, uprightY] = turnRect([x, y, x, y], rotation)
    const [char, ...following] = rects.map((rect) => turnRect(rect, rotation))
    const isPast = isPastCharMiddle(char, [uprightX, uprightY], xTolerance, yTolerance, following)
    return isPast ? [index + 1, index + 1] : pair
  }

  async getTextElementBlocks(): Promise<ElementBlockInfo[]> {
    return (await this.getElementBlockInfos()).filter(({ type }) => type !== PAGE_BLOCK_TYPE)
  }

  async getParagraphInfos(): Promise<ElementBlockInfo[]> {
    return (await this.getElementBlockInfos()).filter(({ type }) => type.startsWith('PARAGRAPH'))
  }

  async getTextInRectWithoutLineBreak(pageIndex: number, rect: Readonly<Rect>): Promise<string> {
    return this.selectTextService.getTextInRectWithoutLineBreak({ pageIndex, rect })
  }

  async getNearPointIndexes(
    x: number,
    y: number,
    xTolerance = POINT_TOLERANCE,
    yTolerance = POINT_TOLERANCE,
  ): Promise<IndexPair> {
    return this.selectTextService.getNearPointIndexes({ index: this.pageIndex, x, y, xTolerance, yTolerance })
  }
}
