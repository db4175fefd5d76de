import { z } from 'zod'

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** A field of a form that holds an object as JSON text. An absent one counts as the empty object. */
export const jsonField = <Schema extends z.ZodType>(schema: Schema) =>
  z.string().default('{}').transform(parseJson).pipe(schema)
