import type { DatasetEntry } from '@viewer/core/annotationRecords'
import type { ControlBarItem } from './ControlBarItem'

/** Where a group of buttons stands: beside the annotation, above it, below it, or above its right end. */
export type CtrlBarType = 'fixed' | 'top' | 'bottom' | 'right-top'

/** One button of a control bar. */
export interface OperationOption {
  type: string
  render(item: ControlBarItem): HTMLElement
  classNames?: string[]
  dataset?: DatasetEntry[]
  /** The button toggles between checked and unchecked. */
  allowChecked?: boolean
  /** By DOM event name. */
  handleDOMEvents?: Record<string, (item: ControlBarItem, event: Event) => void>
}

/** By `CtrlBarType`, in the order in which the groups are drawn. */
export type ToolbarOperations = Partial<Record<CtrlBarType, OperationOption[]>>
