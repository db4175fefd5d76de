/*
 * Holds how differences are marked: whether only the current one is shown, and in which colour.
 * The first choice follows the address and is written back to it, while the colour lives only in
 * this state.
 */
import { shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { env } from '@/base/env'
import { BoxHighlightColorDefault } from '@/session/api/highlightColors'
import { platformPerimeter } from '@/session/perimeters'

export type DisplaySwitches = ReturnType<typeof useDisplaySwitches>

/** How the differences are marked. It outlasts a change of the comparison. */
export function useDisplaySwitches() {
  const route = useRoute()
  const router = useRouter()
  const isOnlyShowCurrentDiff = shallowRef(!platformPerimeter.isZoltra())
  const boxHighlightColor = shallowRef(env('APP_HIGHLIGHT_COLOR') || BoxHighlightColorDefault)

  watch(
    () => route.query.isShowAllDiffs,
    (flag) => {
      // The address states the opposite of the ref: `false` turns the restriction on and other
      // values turn it off. A missing parameter leaves the last choice standing.
      if (flag !== undefined) isOnlyShowCurrentDiff.value = flag === 'false'
    },
    { immediate: true },
  )

  function switchOnlyShowCurrentDiff(isOn: boolean) {
    isOnlyShowCurrentDiff.value = isOn
    updateRouteQuery(router, { isShowAllDiffs: String(!isOn) })
  }

  function changeHighlightColor(color: string) {
    boxHighlightColor.value = color
  }

  return { isOnlyShowCurrentDiff, boxHighlightColor, switchOnlyShowCurrentDiff, changeHighlightColor }
}
