import { z } from 'zod'

/** In characters; all options together take a few hundred. They are stored with every pair, and sent with its row. */
const LIMIT = 10_000

/** The options of a comparison as the client sends them. Those that this service doesn't know are kept, too. */
export const ComparisonOptions = z
  .looseObject({})
  .refine((options) => JSON.stringify(options).length <= LIMIT, { error: `The options are longer than ${LIMIT}` })
