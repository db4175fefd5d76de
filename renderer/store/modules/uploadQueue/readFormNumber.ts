/** An id that travels as a text field of an upload form. */
export function readFormNumber(form: FormData, field: string): number | undefined {
  return form.has(field) ? Number(form.get(field)) : undefined
}
