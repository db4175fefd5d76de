import { onScopeDispose, shallowReactive } from 'vue'
import { EventBus } from '@/base/EventBus'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { showFailure } from '@/session/errors/showFailure'

interface LoadProgress {
  loading: boolean
  /** Why something is missing. */
  failure?: string
}

interface LoadSteps {
  /** Forgets what a load has brought: before the next one, and as the page goes. */
  unload(): void
  /** Changes nothing more once it `isLate`. */
  load(isLate: () => boolean): Promise<void>
  /** Gives the text of a failure. */
  report?(failure: unknown): string
}

/** What a page loads anew at every `init`. Only the newest load is heard, and none once the page has gone. */
export function useNewestLoad({ unload, load, report = showFailure }: LoadSteps) {
  const loads = new LoadCounter(useLifetime())
  const progress = shallowReactive<LoadProgress>({ loading: true })
  let loadedAt = 0

  async function init() {
    const isLate = loads.begin('page')
    unload()
    loadedAt = performance.now()
    Object.assign(progress, { loading: true, failure: undefined })
    try {
      await load(isLate)
    } catch (failure) {
      if (!isLate()) progress.failure = report(failure)
    }
    if (!isLate()) progress.loading = false
  }

  onScopeDispose(unload)

  /** Loads the result anew when its comparison has been run again while the page shows it. */
  function followReruns() {
    onScopeDispose(EventBus.on('result-outdated', (askedAt) => askedAt > loadedAt && init()))
  }

  return { progress, init, followReruns }
}
