/*
 * Tells whether the current difference is ignored and lets the user toggle that for a given one.
 * The toggle works on the store's result and saves through a store action, so the computed flag
 * follows the store's list of ignored ids.
 */
import { computed } from 'vue'
import { featurePerimeter } from '@/session/perimeters'
import type { DiffId } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { useIgnoring } from '../useIgnoring'
import type { CurrentDiff } from './useCurrentDiff'

export function useIgnoredDiffs({ currentDiffId }: CurrentDiff) {
  const result = store.state.pdfDiffResultModule
  const isIgnored = (id?: DiffId) => id !== undefined && result.ignoreDiffIds.includes(id)
  const toggleIgnored = useIgnoring({
    result,
    saveIgnored: (change) => store.dispatch('pdfDiffResultModule/updateIgnoreDiffIds', change),
  })

  return {
    handleIgnoreDiffId: (id: DiffId) => toggleIgnored(id),
    ignoreDiffActive: computed(() => featurePerimeter.enableDiffIgnore() && isIgnored(currentDiffId.value)),
  }
}
