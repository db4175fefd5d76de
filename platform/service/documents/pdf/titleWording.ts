import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { sortBy } from 'lodash-es'

/**
 * What the lines of a row say together, if they are a title. A header names it in capitals or not, and its number may stand
 * apart from it. Characters without a code are known by their shapes.
 */
export const titleWording = (row: readonly LayoutLine[]) =>
  sortBy(row, 'box.0')
    .flatMap(({ chars }) => chars.map(({ text, shape }) => shape ?? text))
    .join('')
    .replace(/\s/g, '')
    .toLowerCase()
