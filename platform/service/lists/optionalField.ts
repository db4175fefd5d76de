import { z } from 'zod'

/** A field of a list's query. An emptied search field arrives as null or as the empty text, and filters nothing. */
export const optionalField = <Schema extends z.ZodType>(schema: Schema) =>
  z.preprocess((value) => (value === null || value === '' ? undefined : value), schema.optional())

export const optionalNumber = optionalField(z.coerce.number())
