import { createMemoryHistory, createRouter } from 'vue-router'
import { installDesktopFetch } from '@/session/desktopFetch'
import { downloadFileByBlob } from '@/session/downloadFileByBlob'
import { cancelDesktopHttp, httpEvent } from '@/session/events/httpEvent'
import { isDesktop } from '@/session/isDesktop'
import { createCancelSource, isCancel } from '@/session/request/cancellation'
import { request } from '@/session/request/request'
import type { RequestOptions, UploadProgress } from '@/session/request/types'
import type { SessionState } from '@/session/sessionLinks'
import { login } from '@/session/signIn/api'
import { connectTestSession } from './connectTestSession'

// A page that holds the session layer and nothing else, for a test to drive from outside.

async function settle(sending: Promise<unknown>) {
  try {
    const value = await sending
    return { value: value instanceof Uint8Array ? { bytes: [...value] } : value }
  } catch (failure) {
    if (isCancel(failure)) return { cancelled: failure.message }
    return { failure: failure instanceof Error ? failure.name : failure }
  }
}

const probe = {
  async request(options: RequestOptions, state?: Partial<SessionState>) {
    const router = createRouter({
      history: createMemoryHistory(),
      routes: [{ path: '/login', name: 'login', component: {} }],
    })
    const session = connectTestSession(state, { router })
    const outcome = await settle(request(options))
    if (session.state.isLogin) return outcome
    await router.isReady()
    return { ...outcome, sentTo: router.currentRoute.value.path }
  },

  login(name: string, password: string) {
    connectTestSession()
    return settle(login({ name, password }))
  },

  /** Cancels at once, or when the server has told another request that this one is in. */
  async cancel(when: 'at once' | 'in flight', reason?: string) {
    connectTestSession()
    const source = createCancelSource()
    const outcome = settle(request({ url: when === 'at once' ? '/echo' : '/hold', cancelToken: source.token }))
    if (when === 'in flight') await request({ url: '/await-held' })
    source.cancel(reason)
    return outcome
  },

  /** Sends one form per size, all at the same time. The server answers once each has reported its last byte. */
  upload(sizes: number[]) {
    connectTestSession({ config: { binary_json: true } })
    const unfinished = new Set(sizes)
    const uploads = sizes.map(async (size) => {
      const data = new FormData()
      data.append('name', '合同')
      data.append('file1', new File([new Uint8Array(size)], '甲.pdf', { type: 'application/pdf' }))
      const samples: UploadProgress[] = []
      function onUploadProgress(sample: UploadProgress) {
        samples.push(sample)
        if (sample.loaded === sample.total) unfinished.delete(size)
        if (unfinished.size === 0) request({ url: '/uploads-heard' })
      }
      const answer = await request({ url: '/upload', method: 'POST', data, onUploadProgress })
      return { received: answer.data, samples }
    })
    return Promise.all(uploads)
  },

  async download(url: string) {
    connectTestSession()
    const answer = await request({ url, responseType: 'blob' })
    const saved = Promise.withResolvers<{ name: string; text: string }>()
    HTMLAnchorElement.prototype.click = async function () {
      saved.resolve({ name: this.download, text: await (await fetch(this.href)).text() })
    }
    return settle(downloadFileByBlob(answer).then(() => saved.promise))
  },

  /** With `cancelAt`, cancels from within the callback of that many events. */
  async stream(path: string, params: object, state?: Partial<SessionState>, cancelAt?: number) {
    connectTestSession(state)
    const heard: unknown[] = []
    const controller = new AbortController()
    await httpEvent(path, {
      params,
      ...(isDesktop() ? { cancelToken: 7 } : { signal: controller.signal }),
      onmessage(event) {
        if (heard.push(event) !== cancelAt) return
        if (isDesktop()) cancelDesktopHttp(7)
        else controller.abort()
      },
      onclose: () => heard.push('close'),
      onerror: () => heard.push('error'),
    })
    // As text, which leaves the page far faster than ten thousand records.
    return JSON.stringify(heard)
  },

  async fetch(address: string, options: RequestInit) {
    connectTestSession({ csrfToken: 'c1', accessToken: 'a1' })
    const answer = await fetch(address, options)
    return { status: answer.status, type: answer.headers.get('content-type'), text: await answer.text() }
  },
}

declare global {
  var sessionProbe: typeof probe
}

if (isDesktop()) installDesktopFetch()
globalThis.sessionProbe = probe
