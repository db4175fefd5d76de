import { watch } from 'vue'
import { useRoute } from 'vue-router'
import { t } from '@/base/i18n'
import { useGivenLinks } from '@/results/useGivenLinks'
import { useNewestLoad } from '@/results/useNewestLoad'
import { failureMessage } from '@/session/errors/failureMessage'
import type { PairSource } from './PairSource'

/** Loads the pair that the address names, and again when it names another. The page shows a failure by itself. */
export function usePairLoad(source: PairSource) {
  const route = useRoute()
  const ownRoute = route.name

  async function load(isLate: () => boolean) {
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

  const { progress, init, followReruns } = useNewestLoad({ load, unload: source.reset, report: failureMessage })
  followReruns()

  // The page itself changes the query with every step from point to point.
  watch([() => route.params.id, () => route.query.reverse], () => route.name === ownRoute && init(), {
    immediate: true,
  })
  useGivenLinks(init)

  return { progress, init }
}
