import { ApiError, ErrorType } from '../base/ApiError'

/**
 * The most values in one body. The longest honest bodies name a result's differences. Millions of values take seconds
 * to read and to check, in which nobody else gets an answer.
 */
const MOST_VALUES = 100_000
/** How deep the values of one body may be nested. Some thousand levels can be read, but not written again. */
const MOST_LEVELS = 100

export const unreadable = () => new ApiError(400, '请求内容无法读取', ErrorType.BAD_PARAMETER)

/** Counts values and levels by their signs. Those within a text don't count. */
function refuseExcess(json: string) {
  let [count, level, deepest] = [0, 0, 0]
  let isInText = false
  for (let at = 0; at < json.length && count <= MOST_VALUES; at++) {
    const sign = json[at]
    if (sign === '\\') at++
    else if (sign === '"') isInText = !isInText
    else if (isInText) continue
    else if (sign === ',') count++
    else if (sign === ']' || sign === '}') level--
    else if (sign === '[' || sign === '{') {
      count++
      deepest = Math.max(deepest, ++level)
    }
  }
  if (count > MOST_VALUES) throw new ApiError(413, '请求包含的数据过多')
  if (deepest > MOST_LEVELS) throw unreadable()
}

/** The JSON value of a request's body, or of a field of its form. */
export function parseBody(json: string): unknown {
  refuseExcess(json)
  try {
    return JSON.parse(json)
  } catch {
    throw unreadable()
  }
}
