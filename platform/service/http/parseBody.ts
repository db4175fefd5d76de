import { ApiError, ErrorType } from '../base/ApiError'

/**
 * The most values in one body. The longest honest bodies name a result's differences. Millions of values take seconds
 * to read and to check, in which nobody else gets an answer.
 */
const LIMIT = 100_000

export const unreadable = () => new ApiError(400, '请求内容无法读取', ErrorType.BAD_PARAMETER)

/** Counts values by the signs that stand before them. Those within a text don't count. */
function hasTooManyValues(json: string): boolean {
  let count = 0
  let isInText = false
  for (let at = 0; at < json.length && count <= LIMIT; at++) {
    const sign = json[at]
    if (sign === '\\') at++
    else if (sign === '"') isInText = !isInText
    else if (!isInText && (sign === ',' || sign === '[' || sign === '{')) count++
  }
  return count > LIMIT
}

/** The JSON value of a request's body, or of a field of its form. */
export function parseBody(json: string): unknown {
  if (hasTooManyValues(json)) throw new ApiError(413, '请求包含的数据过多')
  try {
    return JSON.parse(json)
  } catch {
    throw unreadable()
  }
}
