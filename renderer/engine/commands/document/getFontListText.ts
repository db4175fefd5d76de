import type { Command } from '@engine/ExecuteContext'
import { takeText } from '../memory'

/** The fonts that the engine knows. */
export function getFontListText(): Command<string> {
  return ({ module }) => takeText(module, (cell) => module.getFontList(cell))
}
