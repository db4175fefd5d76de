/*
 * Connects message names to the open document: a handler takes the message's data apart and passes
 * it on as the positional arguments of an engine command or a document method. What it returns
 * goes back through the channel as the answer. `document` is a function that is called when a
 * request comes in, not at registration, so the handlers can be registered before a document is
 * open. If it throws, `MessageHandler` turns that into a failed request.
 */
import type { CommandArguments, CommandName } from '@engine/commands/buildCommands'
import { addPrintFlags } from '@engine/commands/document/addPrintFlags'
import type { EngineDocument } from '@engine/EngineDocument'
import { buildBookmarkTree } from './buildBookmarkTree'
import type { MessageHandler } from './MessageHandler'

/** Registers the requests that are one engine command or one operation of the open document. */
export function answerDocumentRequests(channel: MessageHandler, document: () => EngineDocument) {
  // The type parameter ties `args` to the command's name, so a wrong argument list for a command
  // does not compile.
  const run = <Name extends CommandName>(name: Name, ...args: CommandArguments[Name]) =>
    document().executeCommand({ name, args })

  // The engine's list is flat. It goes out as it is when `flat` is set, and is nested by
  // `buildBookmarkTree` otherwise.
  channel.on('GetDocumentOutline', (flat) => {
    const records = run('getDocBookmarks')
    return flat ? records : buildBookmarkTree(records)
  })
  channel.on('GetDocLayers', () => run('getDocLayers'))
  channel.on('GetDocAnnotations', () => run('getDocAnnotations'))
  channel.on('SetDocAnnotations', (json) => run('setDocAnnotations', json))
  // Passes the command's factory itself instead of looking a command up by name.
  channel.on('AddPrintFlags', () => document().executeCommand({ getCommand: addPrintFlags }))
  channel.on('SaveDocument', () => run('saveDocument'))

  // The braces keep the result of `loadPage` out of the answer, which is `undefined`. The viewer
  // learns only that the call has finished or failed.
  channel.on('LoadPage', (page) => {
    document().loadPage(page)
  })
  channel.on('CleanPage', (page) => document().cleanPage(page))
  channel.on('SetElementBlock', ({ pageIndex, outlines }) => document().setElementBlock(pageIndex, outlines))
  channel.on('GetPageElementBlocks', (page) => document().getPageElementBlocks(page))
  channel.on('GetPageAnnotations', (page) => run('getPageAnnotations', page))
  // Both this name and `GetPageRotation` run the same command, so a change to it shows in both
  // answers.
  channel.on('GetPageAngle', (page) => run('getPageRotation', page))
  channel.on('GetPageRotation', (page) => run('getPageRotation', page))
  channel.on('IsScannedPage', (page) => run('isScannedPage', page))
  channel.on('GetColorAtPoint', ({ pageIndex, x, y }) => run('getColorAtPoint', pageIndex, x, y))

  channel.on('GetCharCount', (page) => run('getCharCount', page))
  channel.on('GetCharBox', ({ pageIndex, charIndex }) => run('getCharBox', pageIndex, charIndex))
  channel.on('GetCharStyle', ({ pageIndex, charIndex }) => run('getCharStyle', pageIndex, charIndex))
  // The commands take `count` before `index`. The order matters here, since swapping two arguments
  // of one type would still compile.
  channel.on('GetCharRects', ({ pageIndex, count, index }) => run('getCharRects', pageIndex, count, index))
  channel.on('GetTextRects', ({ pageIndex, count, index }) => run('getTextRects', pageIndex, count, index))
  channel.on('GetTextContent', ({ pageIndex, count, index, withNewline }) =>
    run('getTextContent', pageIndex, count, index, withNewline),
  )
  // `index` stands in the place where the next handler passes `pageIndex`.
  channel.on('GetTextInRect', ({ index, rect }) => run('getTextInRect', index, rect))
  channel.on('GetTextInRectWithoutLineBreak', ({ pageIndex, rect }) =>
    run('getTextInRectWithoutLineBreak', pageIndex, rect),
  )
  channel.on('GetCharIndexNearPoint', ({ index, x, y, xTolerance, yTolerance }) =>
    run('getCharIndexNearPoint', index, x, y, xTolerance, yTolerance),
  )
  channel.on('GetNeighborIndexes', ({ pageIndex, start, direction }) =>
    run('getNeighborIndexes', pageIndex, start, direction),
  )
  channel.on('GetExpandWordIndexRange', ({ pageIndex, startIndex }) =>
    run('getExpandWordIndexRange', pageIndex, startIndex),
  )
  channel.on('GetExpandSentenceIndexRange', ({ pageIndex, startIndex }) =>
    run('getExpandSentenceIndexRange', pageIndex, startIndex),
  )
  channel.on('GetElementBlockIndexRange', ({ pageIndex, startIndex }) =>
    run('getElementBlockIndexRange', pageIndex, startIndex),
  )
  // The last two take a text and no page, but they still run on the document and fail without one.
  channel.on('GetSentenceCountInText', (text) => run('getSentenceCountInText', text))
  channel.on('GetWordSegmentation', (text) => run('getWordSegmentation', text))
}
