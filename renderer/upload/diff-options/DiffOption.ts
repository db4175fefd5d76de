export const CHILDREN_TYPE = { SELECT: 'select', CHECK: 'check' } as const

/** A part of a group. `default` is its value once the group is switched on. */
type DiffChildOption = { field: string; default: string } & (
  | { type: typeof CHILDREN_TYPE.SELECT; children: { value: string; label: string }[] }
  | { type: typeof CHILDREN_TYPE.CHECK; value: string; label: string }
)

/** One kind of difference that the user can keep or ignore. */
export interface DiffOption {
  field: string
  label: string
  tip: string
  /** The value while the box is unchecked. A group has none. */
  default?: boolean
  /** Shown, but never changed or sent. */
  disabled?: boolean
  children?: DiffChildOption[]
}

/**
 * Options are worded as "keep", their fields as "ignore": a checked plain option holds false.
 * A group holds its children's values, of which the empty text means "not chosen".
 */
export type DiffOptionValue = boolean | Record<string, string>

/** By the option's field. Other fields of a comparison's configuration may ride along. */
export type DiffOptionValues = Record<string, DiffOptionValue | string>

export function isOptionChecked(value: DiffOptionValue | string): boolean {
  return typeof value === 'object' ? Object.values(value).some(Boolean) : value === false
}

/** The option's value with its box checked or unchecked. */
export function optionValue(option: DiffOption, checked: boolean): DiffOptionValue {
  if (option.children) {
    return Object.fromEntries(option.children.map((child) => [child.field, checked ? child.default : '']))
  }
  return checked && !option.disabled ? false : (option.default ?? true)
}
