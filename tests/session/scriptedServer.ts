import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { setImmediate, setTimeout as sleep } from 'node:timers/promises'
import { DEFAULT_SETTINGS } from '@scripts/buildSettings'
import { decipher, encipher } from './referenceCipher'

const { MY_KEY, SECRET_KEY } = DEFAULT_SETTINGS
const API = '/tavrelle/api/v1'
const ECHOED_HEADERS = ['authorization', 'x-csrf-token', 'x-workspace-token']

export interface ScriptedAnswer {
  status?: number
  type?: string
  body?: string
  enciphered?: boolean
  disposition?: string
}

/** The API path that is answered as given. */
export function answerWith(answer: ScriptedAnswer): string {
  return `/answer?script=${encodeURIComponent(JSON.stringify(answer))}`
}

export function streamUpdate(index: number) {
  return { event: 'update', data: { id: index, name: `第${index}份合同𠮷` } }
}

/** Serves the given pages below "/tavrelle/", and an API that answers as each request asks. */
export function scriptedServer(pages: Record<string, string>): RequestListener {
  const held = createSignal()
  const uploadsHeard = createSignal()

  return async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://host')
    if (!pathname.startsWith(API)) {
      const name = pathname.replace('/tavrelle/', '') || 'index.html'
      return send(response, { type: name.endsWith('.js') ? 'text/javascript' : 'text/html', body: pages[name] })
    }
    switch (pathname.slice(API.length)) {
      case '/answer':
        return send(response, JSON.parse(searchParams.get('script') ?? ''))
      case '/drop':
        return request.socket.destroy()
      case '/hold':
        return held.give()
      case '/trickle':
        return trickle(response)
      case '/await-held':
        return held.given.then(() => send(response, { status: 204 }))
      case '/upload': {
        // progress is sampled, and an answer ends the sampling
        const [parts] = await Promise.all([readUpload(request), uploadsHeard.given])
        return sendData(response, parts)
      }
      case '/uploads-heard':
        uploadsHeard.give()
        return send(response, { status: 204 })
      case '/stream':
        return stream(request, response)
      default:
        return sendData(response, await echo(request))
    }
  }
}

function createSignal() {
  let give = () => {}
  const given = new Promise<void>((resolve) => {
    give = resolve
  })
  return { give, given }
}

function send(response: ServerResponse, answer: ScriptedAnswer) {
  const { status = 200, type = 'application/json', body = '', enciphered, disposition } = answer
  if (type) response.setHeader('content-type', type)
  if (enciphered) response.setHeader('x-binary-key', 'any')
  if (disposition) response.setHeader('content-disposition', disposition)
  response.writeHead(status).end(enciphered ? encipher(body, MY_KEY) : body)
}

/** Five bytes in two and a half seconds. */
async function trickle(response: ServerResponse) {
  response.setHeader('content-type', 'application/pdf')
  for (const byte of '%PDF-') {
    response.write(byte)
    await sleep(500)
  }
  response.end()
}

function sendData(response: ServerResponse, data: unknown) {
  send(response, { body: JSON.stringify({ status: 'ok', data }) })
}

/** The body as it arrived: `json`, or `enciphered` with the key that its header brought. */
async function readBody(request: IncomingMessage) {
  const bytes = await buffer(request)
  const wrapped = request.headers['x-binary-key']
  if (wrapped)
    return { enciphered: JSON.parse(decipher(bytes, decipher(Buffer.from(`${wrapped}`, 'base64'), SECRET_KEY))) }
  if (request.headers['content-type']?.startsWith('application/json')) return { json: JSON.parse(bytes.toString()) }
  return bytes.length ? { unmarked: JSON.parse(decipher(bytes, MY_KEY)) } : {}
}

async function echo(request: IncomingMessage) {
  const headers = Object.fromEntries(ECHOED_HEADERS.map((name) => [name, request.headers[name]]))
  return { line: `${request.method} ${request.url?.slice(API.length)}`, ...headers, ...(await readBody(request)) }
}

async function readUpload(request: IncomingMessage) {
  const headers = { 'content-type': `${request.headers['content-type']}` }
  const form = await new Response(new Uint8Array(await buffer(request)), { headers }).formData()
  return [...form].map(([key, value]) => (typeof value === 'string' ? [key, value] : [key, value.name, value.size]))
}

/** Sends `count` updates with some noise before them, cut at arbitrary bytes. */
async function stream(request: IncomingMessage, response: ServerResponse) {
  const { json, enciphered } = await readBody(request)
  const { count, status = 200, cmp_id } = json ?? enciphered
  response.writeHead(status, { 'content-type': 'text/event-stream', ...(enciphered && { 'x-binary-key': 'any' }) })

  const encode = (text: string) => (enciphered ? encipher(text, MY_KEY).toString('base64') : text)
  const events = [': ping\n\n', 'data: {broken\n\n', `data: ${encode('null')}\n\n`]
  if (cmp_id) events.push(`data: ${encode(JSON.stringify({ cmp_id }))}\n\n`)
  for (let index = 0; index < count; index++) {
    const end = index % 2 ? '\r\n' : '\n'
    events.push(`event: update${end}data: ${encode(JSON.stringify(streamUpdate(index)))}${end}${end}`)
  }

  const bytes = Buffer.from(events.join(''))
  for (let at = 0, seed = 1; at < bytes.length && !response.destroyed; ) {
    seed = (seed * 48_271) % 2_147_483_647
    const end = at + 1 + (seed % 1500)
    response.write(bytes.subarray(at, end))
    at = end
    await setImmediate()
  }
  response.end()
}
