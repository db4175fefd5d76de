import { browserTracingIntegration, captureMessage, init, replayIntegration, setUser } from '@sentry/vue'
import type { App } from 'vue'
import type { Router } from 'vue-router'
import { env } from '@/base/env'
import type { FailureReport } from '@/session/sessionLinks'
import { store } from '@/store/store'
import { readVersionInfo } from './readVersionInfo'

export function startErrorTracker(app: App, router: Router): void {
  const { env: edition, gitBranch, gitVersion } = readVersionInfo()
  init({
    app,
    dsn: env('ERROR_TRACK_ENDPOINT'),
    integrations: [browserTracingIntegration({ router }), replayIntegration()],
    release: [edition, gitBranch, gitVersion].join('-'),
    environment: [edition, gitBranch].join('-'),
    tracesSampleRate: 0.2,
    replaysSessionSampleRate: 0,
    replaysOnErrorSampleRate: 0,
  })
  store.watch(
    ({ userInfo }) => userInfo,
    (user) => setUser(JSON.parse(JSON.stringify(user))),
    { immediate: true },
  )
}

export function captureFailure({ url, method, status, body, tags }: FailureReport): void {
  captureMessage(`${method} ${url}: ${status}`, { level: 'error', tags, extra: { url, method, status, body } })
}
