/** The named fields, as far as the record has them. */
export function pickPresent<T extends object, Field extends keyof T>(
  record: T,
  fields: readonly Field[],
): Pick<T, Field>
export function pickPresent(record: object, fields: readonly PropertyKey[]): object {
  return Object.fromEntries(Object.entries(record).filter(([field]) => fields.includes(field)))
}
