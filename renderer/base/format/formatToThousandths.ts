/** A number with its digits grouped as the page's locale does it; any other value unchanged. */
export function formatToThousandths<Value>(value: Value): Value | string {
  return typeof value === 'number' ? value.toLocaleString() : value
}
