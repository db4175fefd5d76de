import { z } from 'zod'
import { parseBody } from './parseBody'

/** A field of a form that holds an object as JSON text. An absent one counts as the empty object. */
export const jsonField = <Schema extends z.ZodType>(schema: Schema) =>
  z.string().default('{}').transform(parseBody).pipe(schema)
