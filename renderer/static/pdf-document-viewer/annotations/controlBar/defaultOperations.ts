/*
 * Describes the control bar buttons of the built-in kinds and sorts them into groups by position.
 * Each getter at the end names some keys of `BUTTONS`, and each key becomes an operation with a
 * title, flags and a `render` function. The same keys are the cases of the switch in
 * `handleControlBarOperation`, so a button added here does nothing by itself until it has a case
 * there.
 */
import { isAnnotationDisabled } from '@viewer/core/buildSwitches'
import { createSpriteIcon } from '@viewer/core/icons/createSpriteIcon'
import { ViewerEventName } from '@viewer/core/viewerUtils'
import type { CtrlBarType, OperationOption, ToolbarOperations } from './OperationOption'

interface Button {
  icon: string
  title: string
  allowChecked?: true
  /** It works on the live text selection, which a press anywhere else clears. */
  keepsSelection?: true
}

/**
 * `satisfies` checks the entries but keeps their keys as literal types, so a misspelt name in a
 * getter below fails to compile.
 */
const BUTTONS = {
  delete: { icon: 'delete', title: '删除' },
  move: { icon: 'move', title: '移动' },
  highlight: { icon: 'highlight', title: '高亮', keepsSelection: true },
  'line-delete': { icon: 'delLine', title: '删除线', allowChecked: true },
  'h-line-add': { icon: 'addHLine', title: '增加水平线', allowChecked: true },
  'v-line-add': { icon: 'addVLine', title: '增加竖线', allowChecked: true },
  'span-cell': { icon: 'spanCell', title: '合并单元格' },
  'split-cell': { icon: 'splitCell', title: '拆分单元格' },
  'copy-text': { icon: 'copy', title: '复制', keepsSelection: true },
  'strike-out': { icon: 'strike', title: '删除线', keepsSelection: true },
  'square-highlight': { icon: 'rect-highlight', title: '框选文字', keepsSelection: true },
  underline: { icon: 'underline', title: '下划线', keepsSelection: true },
} satisfies Record<string, Button>

function createOperation(type: keyof typeof BUTTONS): OperationOption {
  // The `Button` annotation is needed to read the optional flags, which many entries lack.
  const { icon, title, allowChecked, keepsSelection }: Button = BUTTONS[type]
  return {
    type,
    allowChecked,
    dataset: keepsSelection && [[ViewerEventName.DISABLE_DESTROY_SELECTION, true]],
    render({ eventBus }) {
      const item = document.createElement('li')
      item.title = title
      // Most bars are never shown, and their icons would cost a full page as much as its annotations do.
      eventBus.on('show', () => item.append(createSpriteIcon(icon)), { once: true })
      // The item goes out without its icon. `once` keeps a second showing from adding another one.
      return item
    },
  }
}

/**
 * `at('fixed', 'move', 'delete')` gives `{ fixed: [move, delete] }`, with the buttons in the order
 * of the arguments.
 */
function at(position: CtrlBarType, ...types: (keyof typeof BUTTONS)[]): ToolbarOperations {
  return { [position]: types.map(createOperation) }
}

/** The built-in operations by kind name. Every read gives new lists, which the reader may change. */
export const DEFAULT_TOOLBAR_OPERATIONS: Readonly<Partial<Record<string, ToolbarOperations>>> = {
  get Text() {
    return at('fixed', 'move', 'delete')
  },
  get Line() {
    return at('fixed', 'move', 'delete')
  },
  // `mergeOperations` drops all three for an annotation that is not editable, which leaves an
  // empty `fixed` group unless something is registered.
  get Square() {
    return at('fixed', 'move', 'delete', 'highlight')
  },
  get Highlight() {
    return at('top', 'copy-text', 'delete')
  },
  get Underline() {
    return at('top', 'copy-text', 'delete')
  },
  get StrikeOut() {
    return at('top', 'copy-text', 'delete')
  },
  get Ink() {
    return at('fixed', 'move', 'delete')
  },
  get Table() {
    return at('fixed', 'move', 'delete', 'h-line-add', 'v-line-add', 'line-delete', 'span-cell', 'split-cell')
  },
  // The switch is asked at every read. When it is on, the buttons that would make a new mark from
  // the selection are left out.
  get SelectText() {
    if (isAnnotationDisabled()) return at('bottom', 'copy-text', 'delete')
    return at('bottom', 'copy-text', 'square-highlight', 'highlight', 'underline', 'strike-out', 'delete')
  },
  get Polygon() {
    return at('fixed', 'move', 'delete')
  },
  get PolyLine() {
    return at('fixed', 'move', 'delete')
  },
}
