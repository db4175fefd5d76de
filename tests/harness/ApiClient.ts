import { DEFAULT_SETTINGS } from '@scripts/buildSettings'
import { vi } from 'vitest'
import { Crypt } from '@/session/cipher/Crypt'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

export interface Upload {
  left: Uint8Array<ArrayBuffer>
  right: Uint8Array<ArrayBuffer>
  names?: [left: string, right: string]
  config?: CompareConfig
  /** Further fields of the form, such as `cmp_id` or `parent`. */
  fields?: Record<string, string | number>
}

/** With `binary_json` the service enciphers its answers, and says so in a header. */
async function readAnswer(response: Response): ReturnType<Response['json']> {
  if (!response.headers.has('x-binary-key')) return response.json()
  const key = DEFAULT_SETTINGS.MY_KEY
  return new Crypt(key).decrypt(new Uint8Array(await response.arrayBuffer()), key)
}

/** Talks to the local service from a test, as a client would: to set a scene, or to look at what a page did. */
export class ApiClient {
  cookie = ''
  #csrfToken = ''

  /** `url` is the service's, ending in "/tavrelle/". */
  constructor(readonly url: string) {}

  /** "GET /config", with a body that is a form, bytes or JSON. */
  async fetch(call: string, body?: object, headers: Record<string, string> = {}): Promise<Response> {
    const [method, path] = call.split(' ')
    const response = await fetch(`${this.url}api/v1${path}`, {
      method,
      headers: { cookie: this.cookie, 'X-CSRF-Token': this.#csrfToken, ...headers },
      body: body instanceof FormData || body instanceof Blob ? body : body && JSON.stringify(body),
    })
    this.cookie = response.headers.getSetCookie()[0]?.split(';')[0] ?? this.cookie
    return response
  }

  /** "GET /v1/user/me": a call of the maker's servers, which have a CSRF token of their own. */
  fetchMaker(call: string, body?: object, csrfToken = ''): Promise<Response> {
    const [method, path] = call.split(' ')
    const isForm = body instanceof FormData
    return fetch(new URL(`/crm/api${path}`, this.url), {
      method,
      headers: {
        cookie: this.cookie,
        'X-CSRF-Token': csrfToken,
        ...(!isForm && { 'content-type': 'application/json' }),
      },
      body: isForm ? body : JSON.stringify(body),
    })
  }

  /** The envelope's data; rejects with the body of any other answer. */
  async call<Data = unknown>(call: string, body?: object): Promise<Data> {
    const response = await this.fetch(call, body)
    const answer = await readAnswer(response)
    if (answer.status !== 'ok') throw Object.assign(new Error(answer.message), answer, { httpStatus: response.status })
    return answer.data
  }

  /** In tests an account's password is its name. */
  async signIn(name = 'local', password = name): Promise<this> {
    await this.call('POST /login', { name, password })
    this.#csrfToken = (await this.call<{ csrf_token: string }>('GET /csrf_token')).csrf_token
    return this
  }

  /** Gives the new comparison's id. */
  async upload({ left, right, names = ['a.pdf', 'b.pdf'], config = {}, fields = {} }: Upload): Promise<number> {
    const form = new FormData()
    for (const [name, value] of Object.entries(fields)) form.append(name, String(value))
    form.append('file1', new Blob([left]), names[0])
    form.append('file2', new Blob([right]), names[1])
    form.append('config', JSON.stringify(config))
    return (await this.call<{ id: number }>('POST /compare', form)).id
  }

  async row(id: number, parent?: number): Promise<CompareRecord | undefined> {
    return (await this.call<{ items: CompareRecord[] }>('POST /compares', { cmp_id: id, parent })).items[0]
  }

  /** The row, once the comparison has succeeded or failed. */
  ended(id: number, parent?: number): Promise<CompareRecord> {
    const read = async () => {
      const row = await this.row(id, parent)
      return row?.finished_utc ? row : undefined
    }
    return vi.waitUntil(read, { timeout: 60_000 })
  }

  async compare(upload: Upload): Promise<CompareRecord> {
    return this.ended(await this.upload(upload))
  }
}
