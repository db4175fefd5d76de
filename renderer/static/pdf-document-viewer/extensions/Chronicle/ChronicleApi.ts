import type { HistoryData } from './HistoryData'
import type { UserAction } from './UserAction'

const BASE_PATH = '/chronicle/api/v1'

export interface TokenAnswer {
  token: string
  /** Milliseconds after which a new token is to be fetched. */
  timeout?: number
}

export type TokenGetter = () => readonly [TokenAnswer] | Promise<readonly [TokenAnswer]>

type WithId<Fields> = Fields & { id: number }

/** The calls of the history server, which lies on the page's own origin. */
export class ChronicleApi {
  constructor(private readonly getToken: TokenGetter) {}

  async getHeaders(): Promise<Record<string, string>> {
    const [{ token }] = await this.getToken()
    return { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` }
  }

  async getServerConfig(): Promise<{ is_correct_enabled?: boolean }> {
    return (await this.#send('GET', '/config')).json()
  }

  async getHistory(params: Record<string, number>): Promise<{ items?: WithId<HistoryData>[] }> {
    const query = new URLSearchParams(Object.entries(params).map(([name, value]) => [name, String(value)]))
    return (await this.#send('GET', `/history/pages?${query}`)).json()
  }

  saveHistory(pages: readonly WithId<HistoryData>[]): Promise<unknown> {
    return this.#save('/history/pages', pages)
  }

  /** A refusal is no failure: the server may never have had the page. */
  async deleteHistory(ids: readonly number[]): Promise<unknown> {
    return (await this.#send('DELETE', '/history/pages', ids)).json()
  }

  saveUserAction(record: WithId<UserAction>): Promise<unknown> {
    return this.#save('/history/user-actions', record)
  }

  async #save(path: string, body: unknown): Promise<unknown> {
    const response = await this.#send('POST', path, body)
    if (!response.ok) throw new Error(`The history server refused ${path} with status ${response.status}`)
    return response.json()
  }

  async #send(method: string, path: string, body?: unknown): Promise<Response> {
    return fetch(BASE_PATH + path, { method, headers: await this.getHeaders(), body: JSON.stringify(body) })
  }
}
