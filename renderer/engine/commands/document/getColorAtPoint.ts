/*
 * Makes two engine calls, one for the color at the point and one that turns it into JSON to parse.
 */
import type { Command } from '@engine/ExecuteContext'
import { readJsonCString } from '../memory'
import type { PointColor } from '../results'

export function getColorAtPoint(page: number, x: number, y: number): Command<PointColor | null> {
  return ({ module, FPDF, utils }) => {
    const color = FPDF.getColorAtPoint(utils.getPagePtr(page), x, y)
    return readJsonCString(FPDF.colorToJson(color), module)
  }
}
