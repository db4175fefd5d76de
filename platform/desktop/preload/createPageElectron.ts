import { watchChosenFiles } from './watchChosenFiles'
import { createWire, FILE_IN_QUESTION, type MainMessage, type PageMessage, TO_MAIN, TO_PAGE } from './wire'

type Listener = (event: object, ...args: unknown[]) => void

/** Runs in every document ahead of its scripts, and gives what `require('electron')` is to a preload script. */
export function createPageElectron() {
  const toMain: (text: string) => void = Reflect.get(window, TO_MAIN)
  Reflect.deleteProperty(window, TO_MAIN)

  // Chromium turns this navigation into one to a blank page, without a request that "will-navigate" could refuse.
  navigation.addEventListener('navigate', (event) => {
    if (event.destination.url.startsWith('file:')) event.preventDefault()
  })

  const wire = createWire<PageMessage, MainMessage>(toBase64, fromBase64)
  const listeners = new Map<string, Listener[]>()
  const questions = new Map<number, { resolve(value: unknown): void; reject(error: Error): void; file?: File }>()
  let lastId = 0
  let unfinished = ''

  function ask(message: (id: number) => PageMessage, file?: File): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++lastId
      toMain(wire.encode(message(id)))
      questions.set(id, { resolve, reject, file })
    })
  }

  function receive(piece: string, isLast: boolean) {
    const text = unfinished + piece
    // emptied first: a message that can't be read must not spoil the next one
    unfinished = isLast ? '' : text
    if (!isLast) return
    const message = wire.decode(text)
    if (message.kind === 'event') {
      for (const listener of listeners.get(message.channel) ?? []) listener({}, ...message.args)
      return
    }
    const question = questions.get(message.id)
    questions.delete(message.id)
    if (message.error === undefined) question?.resolve(message.value)
    else question?.reject(new Error(message.error))
  }

  Object.defineProperty(window, TO_PAGE, { value: receive })
  Object.defineProperty(window, FILE_IN_QUESTION, { value: (id: number) => questions.get(id)?.file })

  return {
    ipcRenderer: {
      send: (channel: string, ...args: unknown[]) => toMain(wire.encode({ kind: 'send', channel, args })),
      invoke: (channel: string, ...args: unknown[]) => ask((id) => ({ kind: 'invoke', id, channel, args })),
      on: (channel: string, listener: Listener) =>
        listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    },
    // The preload script shares the page's world here; only its closure keeps the page from its channels.
    contextBridge: {
      exposeInMainWorld: (name: string, api: object) =>
        Object.defineProperty(window, name, { value: Object.freeze(api), enumerable: true }),
      executeInMainWorld: ({ func, args = [] }: { func: (...args: unknown[]) => unknown; args?: unknown[] }) =>
        func(...args),
    },
    webUtils: { getPathForFile: watchChosenFiles((file) => ask((id) => ({ kind: 'file-path', id }), file)) },
  }
}

/** As many arguments as a call safely takes. */
const CHARACTERS_PER_CALL = 0x8000

function toBase64(bytes: Uint8Array): string {
  let binary = ''
  for (let at = 0; at < bytes.length; at += CHARACTERS_PER_CALL) {
    binary += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + CHARACTERS_PER_CALL))
  }
  return btoa(binary)
}

function fromBase64(text: string): Uint8Array {
  const binary = atob(text)
  const bytes = new Uint8Array(binary.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = binary.charCodeAt(at)
  return bytes
}
