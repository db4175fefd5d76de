/*
 * Resolves page indexes to engine pointers for one document. Each call looks up the document and
 * its context by id and passes them to the page record, which opens what is missing and answers
 * with the kept pointer from then on. Asking for a text page therefore opens its page first.
 */
import type { TormelSDK } from './TormelSDK'

/** The engine objects of one document. Each is opened on first use and kept until its page is cleaned. */
export interface EngineContextUtils {
  getPagePtr(pageIndex: number): number
  getTextPtr(pageIndex: number): number
  getTormelDoc(): number
  getTormelPage(pageIndex: number): number
  getTormelTextPage(pageIndex: number): number
  getTextSegment(): number | undefined
}

export function createEngineContextUtils(sdk: TormelSDK, docId: number): EngineContextUtils {
  const doc = () => sdk.documentOf(docId)
  const context = () => sdk.contextOf(docId)
  const page = (index: number) => doc().loadPage(index)
  return {
    getPagePtr: (index) => page(index).load(context()),
    getTextPtr: (index) => page(index).text.load(context()),
    getTormelDoc: () => doc().loadTormelDoc(context()),
    getTormelPage: (index) => page(index).loadTormelPage(context()),
    getTormelTextPage: (index) =>
      page(index).text.loadTormelPageText(doc().config.selectTextUseRoughElement, context()),
    getTextSegment: () => doc().loadTextSegment(),
  }
}
