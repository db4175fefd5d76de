/*
 * Gathers the command factories into one table and derives from it the types that check a call by
 * name. A factory takes a command's arguments and returns a function that does the work once it
 * gets an execute context. Adding an entry to FACTORIES extends the names, arguments and results
 * together, with no separate list to keep in step.
 */
import type { Command } from '../ExecuteContext'
import { getColorAtPoint } from './document/getColorAtPoint'
import { getDocAnnotations } from './document/getDocAnnotations'
import { getDocBookmarks } from './document/getDocBookmarks'
import { getDocLayers } from './document/getDocLayers'
import { getFontListText } from './document/getFontListText'
import { getIndirectObject } from './document/getIndirectObject'
import { getMetadata } from './document/getMetadata'
import { getPageAnnotations } from './document/getPageAnnotations'
import { getPageCount } from './document/getPageCount'
import { getPageImageData } from './document/getPageImageData'
import { getPageInfo } from './document/getPageInfo'
import { getPageLabels } from './document/getPageLabels'
import { getPageMode } from './document/getPageMode'
import { getPageRotation } from './document/getPageRotation'
import { getPageSize } from './document/getPageSize'
import { isScannedPage } from './document/isScannedPage'
import { saveDocument } from './document/saveDocument'
import { setDocAnnotations } from './document/setDocAnnotations'
import { setDocBookmarks } from './document/setDocBookmarks'
import { getCharBox } from './text/getCharBox'
import { getCharCount } from './text/getCharCount'
import { getCharIndexInRect } from './text/getCharIndexInRect'
import { getCharIndexNearPoint } from './text/getCharIndexNearPoint'
import { getCharRects } from './text/getCharRects'
import { getCharStyle } from './text/getCharStyle'
import { getElementBlockIndexRange } from './text/getElementBlockIndexRange'
import { getExpandSentenceIndexRange } from './text/getExpandSentenceIndexRange'
import { getExpandWordIndexRange } from './text/getExpandWordIndexRange'
import { getNeighborIndexes } from './text/getNeighborIndexes'
import { getSentenceCountInText } from './text/getSentenceCountInText'
import { getTextContent } from './text/getTextContent'
import { getTextInRect } from './text/getTextInRect'
import { getTextInRectWithoutLineBreak } from './text/getTextInRectWithoutLineBreak'
import { getTextRects } from './text/getTextRects'
import { getWordSegmentation } from './text/getWordSegmentation'

/**
 * The keys are the names that callers use, and shorthand properties take them from the imports:
 * renaming an import here renames the command.
 */
const FACTORIES = {
  getPageCount,
  getPageSize,
  getPageInfo,
  getPageMode,
  getPageLabels,
  getMetadata,
  setDocBookmarks,
  setDocAnnotations,
  getDocAnnotations,
  getDocBookmarks,
  saveDocument,
  getPageAnnotations,
  getPageImageData,
  getDocLayers,
  getColorAtPoint,
  getPageRotation,
  getIndirectObject,
  isScannedPage,
  getFontListText,
  getCharCount,
  getTextContent,
  getTextRects,
  getCharRects,
  getTextInRect,
  getTextInRectWithoutLineBreak,
  getCharIndexNearPoint,
  getCharIndexInRect,
  getNeighborIndexes,
  getElementBlockIndexRange,
  getExpandSentenceIndexRange,
  getExpandWordIndexRange,
  getCharBox,
  getCharStyle,
  getSentenceCountInText,
  getWordSegmentation,
}

type Factories = typeof FACTORIES
export type CommandName = keyof Factories
/**
 * Parameters gives a tuple, so getPageSize maps to its page and scale, and a default such as page
 * = 0 in getPageInfo becomes an optional element.
 */
export type CommandArguments = { [Name in CommandName]: Parameters<Factories[Name]> }
/**
 * The inner ReturnType is the command, the outer one what the command returns: for getPageCount a
 * Command of number, then number.
 */
export type CommandResults = { [Name in CommandName]: ReturnType<ReturnType<Factories[Name]>> }
/**
 * Restates each factory by its own argument and result types, which keeps the two tied for code
 * that is generic over the name.
 */
export type CommandTable = { [Name in CommandName]: (...args: CommandArguments[Name]) => Command<CommandResults[Name]> }

/** The factory of every named command: it takes the command's arguments and gives the command. */
export function buildCommands(): CommandTable {
  // A shallow copy, so changing the entries of one table leaves FACTORIES and other tables alone.
  return { ...FACTORIES }
}
