import type { TextSelection } from './TextSelection'

/** What one gesture selects across columns and pages, in reading order. */
export class TextSelectionGroup {
  selections: TextSelection[] = []

  /** Last or, unless `dir` is positive, first. */
  addSelection(selection: TextSelection, dir = 1): void {
    if (dir > 0) this.selections.push(selection)
    else this.selections.unshift(selection)
  }

  /** Drops the line feed that ends a block from every selection that has one. */
  async trimSelections(): Promise<void> {
    const trimmed: TextSelection[] = []
    for (const selection of this.selections) {
      const endsBlock = (await selection.getText()).endsWith('\n')
      trimmed.push(endsBlock ? Object.assign(selection.trim(), { point: selection.point }) : selection)
    }
    this.selections = trimmed
  }
}
