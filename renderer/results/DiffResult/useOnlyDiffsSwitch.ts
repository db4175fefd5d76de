import { computed, proxyRefs, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { featurePerimeter } from '@/session/perimeters'
import { store } from '@/store/store'
import type { ResultLoad } from './ResultLoad'

export type OnlyDiffsSwitch = ReturnType<typeof useOnlyDiffsSwitch>

/** The mode that shows nothing but the differences. The address says whether it is wanted; its switch writes there. */
export function useOnlyDiffsSwitch({ arrived }: ResultLoad, isReady: () => boolean) {
  const route = useRoute()
  const hasPictures = shallowRef(false)
  /** The pictures are cut out of PDF pages. */
  const isPossible = computed(
    () => Boolean(arrived.left?.url && arrived.right?.url) && store.state.pdfDiffResultModule.diffResult.length > 0,
  )
  const isWanted = () => featurePerimeter.enableSwitchOnlyShowDiffs() && route.query.isOnlyShowDiffs === 'true'
  const isOn = computed(() => isWanted() && isPossible.value && isReady())

  return proxyRefs({
    isPossible,
    isOn,
    isBuilding: computed(() => isOn.value && !hasPictures.value),
    onOnlyDiffDomReady() {
      hasPictures.value = true
    },
  })
}
