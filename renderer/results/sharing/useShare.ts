import { computed, shallowRef } from 'vue'
import { featurePerimeter, userPerimeter } from '@/session/perimeters'
import { store } from '@/store/store'

interface SharedPage {
  /** The id of the comparison's owner. */
  ownerId: () => number | undefined
  isEmbedded?: () => boolean
}

/** When a result page offers to share its result, and when it tells a visitor that the result is a shared one. */
export function useShare({ ownerId, isEmbedded }: SharedPage) {
  const { state } = store
  const showShareDialog = shallowRef(false)

  const mayShare = () => userPerimeter.isAdmin() || Number(state.userInfo.id) === ownerId()
  // The demo is no comparison of the server's, whose number a share could name.
  const isOn = () => featurePerimeter.enableShareDiffResult() && !state.isDemo

  return {
    showShareDialog,
    showShareButton: computed(() => isOn() && !state.shareModule.shareKey && mayShare() && !isEmbedded?.()),
    isShowShareTip: computed(() => isOn() && Boolean(state.shareModule.shareKey)),
  }
}
