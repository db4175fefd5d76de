import { computed, nextTick } from 'vue'
import { useLifetime } from '@/base/timing/useLifetime'
import { createSaveQueue } from '@/session/createSaveQueue'
import { featurePerimeter } from '@/session/perimeters'
import type { DiffId } from '@/session/protocol/DiffRecord'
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
    const others = result.ignoreDiffIds.filter((ignored) => ignored !== id)
    await store.dispatch('pdfDiffResultModule/updateIgnoreDiffIds', isIgnored(id) ? others : [...others, id])
    await nextTick()
    pdfCompare.value?.refreshDefaultSvgPolyLine()
  }

  return {
    handleIgnoreDiffId: (id: DiffId) => save(() => toggle(id)),
    ignoreDiffActive: computed(() => featurePerimeter.enableDiffIgnore() && isIgnored(currentDiffId.value)),
  }
}
