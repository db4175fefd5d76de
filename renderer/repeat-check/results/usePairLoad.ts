import { onScopeDispose, shallowReactive, watch } from 'vue'
import { useRoute } from 'vue-router'
import { t } from '@/base/i18n'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { failureMessage } from '@/session/errors/failureMessage'
import type { PairSource } from './PairSource'

interface LoadProgress {
  loading: boolean
  /** Why something of the pair is missing. */
  failure?: string
}

/** Loads the pair that the address names, and again when it names another. Only the newest load is heard. */
export function usePairLoad(source: PairSource) {
  const route = useRoute()
  const ownRoute = route.name
  const progress = shallowReactive<LoadProgress>({ loading: true })
  const loads = new LoadCounter(useLifetime())

  async function loadAll(isLate: () => boolean) {
    await source.loadInfo(String(route.params.id))
    const compareId = source.result.compareDetail.id
    if (isLate() || compareId === undefined) return
    const outcomes = await Promise.allSettled(source.loadContent(compareId))
    const failed = outcomes.find((outcome) => outcome.status === 'rejected')
    if (failed) throw failed.reason
    // "No repeats" must not be said of a pair that the server has given a rate.
    const { diffResult, compareDetail } = source.result
    if (diffResult.length === 0 && compareDetail.similarity) throw new Error(t('服务器没有返回重复内容'))
  }

  async function init() {
    const isLate = loads.begin('pair')
    source.reset()
    Object.assign(progress, { loading: true, failure: undefined })
    const failure = await loadAll(isLate).then(
      () => undefined,
      (error) => failureMessage(error),
    )
    if (!isLate()) Object.assign(progress, { loading: false, failure })
  }

  // The query alone changes with every step from point to point.
  watch([() => route.params.id, () => route.query.reverse], () => route.name === ownRoute && init(), {
    immediate: true,
  })

  onScopeDispose(() => source.reset())

  return { progress, init }
}
