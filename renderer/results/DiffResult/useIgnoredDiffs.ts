import { difference, union } from 'lodash-es'
import { computed, nextTick } from 'vue'
import { useLifetime } from '@/base/timing/useLifetime'
import { createSaveQueue } from '@/session/createSaveQueue'
import { featurePerimeter } from '@/session/perimeters'
import type { DiffId } from '@/session/protocol/DiffRecord'
import { requireCompareId } from '@/store/modules/requireCompareId'
import { store } from '@/store/store'
import type { ResultParts } from './ResultParts'
import type { CurrentDiff } from './useCurrentDiff'

export function useIgnoredDiffs({ pdfCompare }: ResultParts, { currentDiffId }: CurrentDiff) {
  const result = store.state.pdfDiffResultModule
  const isIgnored = (id?: DiffId) => id !== undefined && result.ignoreDiffIds.includes(id)

  const lifetime = useLifetime()
  const save = createSaveQueue()

  async function toggle(id: DiffId) {
    // The store may hold another comparison by now, in which this id means another difference.
    if (lifetime.aborted) return
    const change = isIgnored(id) ? difference : union
    // what another window has ignored since must stay so
    await store.dispatch('pdfDiffResultModule/fetchDisregardData', requireCompareId(result.compareDetail))
    if (lifetime.aborted) return
    await store.dispatch('pdfDiffResultModule/updateIgnoreDiffIds', change(result.ignoreDiffIds, [id]))
    await nextTick()
    pdfCompare.value?.refreshDefaultSvgPolyLine()
  }

  return {
    handleIgnoreDiffId: (id: DiffId) => save(() => toggle(id)),
    ignoreDiffActive: computed(() => featurePerimeter.enableDiffIgnore() && isIgnored(currentDiffId.value)),
  }
}
