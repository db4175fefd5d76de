import type { AnnotationElement } from '../AnnotationElement'
import { ControlBar } from './ControlBar'
import { DEFAULT_TOOLBAR_OPERATIONS } from './defaultOperations'
import { handleControlBarOperation, type OperationApplication } from './handleControlBarOperation'
import { mergeOperations } from './mergeOperations'
import type { ToolbarOperations } from './OperationOption'

export interface ControlBarApplication extends OperationApplication {
  /** The registered operations, by kind name or custom type. */
  readonly customOperations: Readonly<Partial<Record<string, ToolbarOperations>>>
}

/**
 * A custom type has only the operations registered for it; a kind has its built-in ones followed by those
 * registered for it, and no bar at all when it has no built-in ones.
 */
export function createElementControlBar(
  element: AnnotationElement,
  app: ControlBarApplication,
): ControlBar | undefined {
  const { subtype, customType } = element
  const builtIn = customType ? {} : DEFAULT_TOOLBAR_OPERATIONS[subtype]
  const isShown = element.isAlwaysShowControlBar || element.focus
  if (!builtIn || (isShown && element.isDrawing)) return undefined

  const bar = new ControlBar({ dataset: Object.entries({ subtype, customType }) })
  bar.eventBus.on('ctrlChange', (item) => handleControlBarOperation(item, element, app))
  if (isShown) {
    const [left, top] = element.ctrlBarPoint
    bar.move(top, left, element.width, element.height)
    bar.show()
  }
  bar.render(element, mergeOperations(builtIn, app.customOperations[customType || subtype], element.editable))
  return bar
}
