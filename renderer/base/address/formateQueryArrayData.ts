/** A route query holds a key that occurs once as a value and one that repeats as a list. This is always a list. */
export function formateQueryArrayData<Value>(value: Value | Value[] | null | undefined): Value[] {
  if (Array.isArray(value)) return value
  return value ? [value] : []
}
