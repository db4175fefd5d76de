import type { Answer, Interceptors, RequestOptions } from './types'

/** Sends a request and brings back the answer, whatever its status. Rejects when none comes. */
export type Carrier = (options: RequestOptions) => Promise<Omit<Answer, 'config'>>

/** One request through its interceptors: the part that both roads share. `Body` is the caller's word for the result. */
export async function exchange<Body>(config: RequestOptions, carry: Carrier, steps: Interceptors): Promise<Body> {
  const options = { method: 'GET', ...config, headers: { ...config.headers } }
  const intercepted = (await steps.requestInterceptor?.(options)) ?? options
  const result = await carry(intercepted).then(
    (carried) => {
      const answer = { ...carried, config }
      if (answer.status >= 200 && answer.status <= 299) {
        return steps.responseInterceptor ? steps.responseInterceptor(answer) : answer
      }
      return steps.responseErrorInterceptor ? steps.responseErrorInterceptor({ response: answer }) : answer
    },
    (cause: unknown) => {
      if (!steps.responseErrorInterceptor) throw cause
      return steps.responseErrorInterceptor({ cause })
    },
  )
  return result as Body
}
