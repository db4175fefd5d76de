import type { OperationOption, ToolbarOperations } from './OperationOption'

/** What only an annotation's author may do. */
const EDITING_OPERATIONS = ['move', 'delete', 'highlight']

/** The registered operations follow the built-in ones, position by position. */
export function mergeOperations(
  builtIn: ToolbarOperations,
  registered: ToolbarOperations = {},
  editable = false,
): ToolbarOperations {
  const merged: Record<string, OperationOption[]> = {}
  for (const [position, options] of [...Object.entries(builtIn), ...Object.entries(registered)]) {
    const allowed = options.filter(({ type }) => editable || !EDITING_OPERATIONS.includes(type))
    merged[position] = [...(merged[position] ?? []), ...allowed]
  }
  return merged
}
