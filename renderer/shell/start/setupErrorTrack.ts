import type { App } from 'vue'
import type { Router } from 'vue-router'
import { env } from '@/base/env'
import type { FailureReport } from '@/session/sessionLinks'

/** The reporting client is large, and only builds that switch it on ever fetch it. */
const loadErrorTracker = () => import('./errorTracker')

/** Starts error reporting in builds that have it. Call it before mounting. */
export async function setupErrorTrack(app: App, router: Router): Promise<void> {
  if (!env('ENABLE_ERROR_TRACK')) return
  await loadErrorTracker()
    .then(({ startErrorTracker }) => startErrorTracker(app, router))
    .catch(logFailure)
}

export function reportFailure(report: FailureReport): void {
  loadErrorTracker()
    .then(({ captureFailure }) => captureFailure(report))
    .catch(logFailure)
}

function logFailure(failure: unknown): void {
  console.error('Error reporting is not available:', failure)
}
