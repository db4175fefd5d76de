import type { HttpOutcome } from '@bridge/channels'
import type { BridgeHttpResponse } from '@bridge/types'

export function httpOutcome(answer: Promise<BridgeHttpResponse>): Promise<HttpOutcome> {
  return answer.then(
    (response) => ({ response }),
    (failure: unknown) => ({ failure: String(failure) }),
  )
}
