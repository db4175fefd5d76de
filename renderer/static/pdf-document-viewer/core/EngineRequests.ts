import type { BookmarkRecord } from '@engine/commands/results'
import type { BookmarkNode } from '../worker/buildBookmarkTree'
import type { MessageAnswer, MessageData, MessageName } from '../worker/EngineWorkerMessage'

/** What a viewer can ask its engine worker: one method for each message. Pages count from 0. */
export abstract class EngineRequests {
  /** Sends once the engine has opened the document. */
  protected abstract ask<Name extends MessageName>(name: Name, data: MessageData<Name>): Promise<MessageAnswer<Name>>

  /** Sends as soon as the document's channel stands, while the engine may still be opening the document. */
  protected abstract askEarly<Name extends MessageName>(
    name: Name,
    data: MessageData<Name>,
  ): Promise<MessageAnswer<Name>>

  /** The tree of bookmarks or, with `flat`, their list. */
  getDocumentOutline(flat?: false): Promise<BookmarkNode[]>
  getDocumentOutline(flat: true): Promise<BookmarkRecord[]>
  getDocumentOutline(flat?: boolean): Promise<BookmarkNode[] | BookmarkRecord[]>
  getDocumentOutline(flat = false) {
    return this.ask('GetDocumentOutline', flat)
  }

  getImageData(request: MessageData<'RenderPageImage'>) {
    return this.ask('RenderPageImage', request)
  }

  getPageScannedResult(pageIndex: number) {
    return this.ask('IsScannedPage', pageIndex)
  }

  getTextAtRect(query: MessageData<'GetTextInRect'>) {
    return this.ask('GetTextInRect', query)
  }

  getIndexNearPoint(query: MessageData<'GetCharIndexNearPoint'>) {
    return this.ask('GetCharIndexNearPoint', query)
  }

  getTextInRectWithoutLineBreak(query: MessageData<'GetTextInRectWithoutLineBreak'>) {
    return this.ask('GetTextInRectWithoutLineBreak', query)
  }

  getCharBox(query: MessageData<'GetCharBox'>) {
    return this.ask('GetCharBox', query)
  }

  getPageAngle(pageIndex: number) {
    return this.ask('GetPageAngle', pageIndex)
  }

  getText(query: MessageData<'GetTextContent'>) {
    return this.ask('GetTextContent', query)
  }

  getCountChars(pageIndex: number) {
    return this.ask('GetCharCount', pageIndex)
  }

  getExpandWord(query: MessageData<'GetExpandWordIndexRange'>) {
    return this.ask('GetExpandWordIndexRange', query)
  }

  getExpandSentence(query: MessageData<'GetExpandSentenceIndexRange'>) {
    return this.ask('GetExpandSentenceIndexRange', query)
  }

  getSentenceCountInText(text: string) {
    return this.ask('GetSentenceCountInText', text)
  }

  selectTextInElementBlock(query: MessageData<'GetElementBlockIndexRange'>) {
    return this.ask('GetElementBlockIndexRange', query)
  }

  getRects(query: MessageData<'GetTextRects'>) {
    return this.ask('GetTextRects', query)
  }

  getCharRects(query: MessageData<'GetCharRects'>) {
    return this.ask('GetCharRects', query)
  }

  getNeighborIndexes(query: MessageData<'GetNeighborIndexes'>) {
    return this.ask('GetNeighborIndexes', query)
  }

  setElementBlock(blocks: MessageData<'SetElementBlock'>) {
    return this.ask('SetElementBlock', blocks)
  }

  cleanup(pageIndex: number) {
    return this.ask('CleanPage', pageIndex)
  }

  getAnnotations() {
    return this.ask('GetDocAnnotations', undefined)
  }

  getPageAnnotations(pageIndex: number) {
    return this.ask('GetPageAnnotations', pageIndex)
  }

  getElementBlockInfos(pageIndex: number) {
    return this.ask('GetPageElementBlocks', pageIndex)
  }

  setAnnotations(json: string) {
    return this.ask('SetDocAnnotations', json)
  }

  addPrintFlags() {
    return this.ask('AddPrintFlags', undefined)
  }

  saveDocument() {
    return this.ask('SaveDocument', undefined)
  }

  loadPage(pageIndex: number) {
    return this.ask('LoadPage', pageIndex)
  }

  getDocLayers() {
    return this.ask('GetDocLayers', undefined)
  }

  getCharStyle(query: MessageData<'GetCharStyle'>) {
    return this.ask('GetCharStyle', query)
  }

  getColorAtPoint(query: MessageData<'GetColorAtPoint'>) {
    return this.ask('GetColorAtPoint', query)
  }

  getPageRotation(pageIndex: number) {
    return this.ask('GetPageRotation', pageIndex)
  }

  getRange(range: MessageData<'GetRange'>) {
    return this.askEarly('GetRange', range)
  }

  prefetchPageData(request: MessageData<'PrefetchPageData'>) {
    return this.askEarly('PrefetchPageData', request)
  }

  getWordSegment(text: string) {
    return this.askEarly('GetWordSegmentation', text)
  }
}
