import { computed, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { queryText } from '@/base/address/queryText'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { isFinishedStatus } from '@/session/api/comparePredicates'
import { fetchCompareList } from '@/session/api/compares'
import { isExcelFile } from '@/session/api/fileKinds'
import { showFailure } from '@/session/errors/showFailure'
import { pairRoute } from '../pairRoute'
import type { PairSource } from './PairSource'

/** A finished pair of the project. */
export interface ResultListItem {
  id: number
  uuid?: string
  name1: string
  name2: string
}

/** The project's finished pairs, and the way to them. */
export function useResultList({ result }: PairSource) {
  const route = useRoute()
  const router = useRouter()
  const resultList = shallowRef<readonly ResultListItem[]>([])
  let listedProject: number | undefined
  const loads = new LoadCounter(useLifetime())

  async function fetchResultList(projectId?: number | null) {
    if (projectId == null || projectId === listedProject) return
    listedProject = projectId
    resultList.value = []
    try {
      await loads.load('pairs', fetchCompareList({ container_id: projectId, size: 0 }), ({ data }) => {
        resultList.value = data.items
          .filter(isFinishedStatus)
          .map(({ id, uuid, name1 = '', name2 = '' }) => ({ id, uuid, name1, name2 }))
      })
    } catch (failure) {
      listedProject = undefined
      showFailure(failure)
    }
  }
  watch(() => result.compareDetail.container_id, fetchResultList)

  /** -1 while the shown pair is not in the list. */
  const currentResultIndex = computed(() =>
    resultList.value.findIndex(({ id, uuid }) => String(id) === route.params.id || uuid === route.params.id),
  )

  function navigateToCompare(pair: ResultListItem) {
    const containerId = queryText(route.query, 'containerId') || listedProject
    router.push(pairRoute(pair, { isHybrid: isExcelFile(pair.name1) || isExcelFile(pair.name2), containerId }))
  }

  return {
    resultList,
    currentResultIndex,
    currentCompareId: computed(() => resultList.value[currentResultIndex.value]?.id ?? String(route.params.id)),
    navigateToCompare,
  }
}
