import { onScopeDispose, reactive, ref, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { showFailure } from '@/session/errors/showFailure'
import { featurePerimeter } from '@/session/perimeters'
import { setUserServiceAgreement } from '@/session/signIn/api'
import { store } from '@/store/store'

/** Decides when the user agreement is shown, and records its acceptance. */
export function useServiceAgreement() {
  const isVisible = ref(false)

  function open() {
    isVisible.value = true
  }

  function close() {
    isVisible.value = false
  }

  async function agree() {
    try {
      await setUserServiceAgreement()
      await store.dispatch('getUserInfo')
      close()
    } catch (failure) {
      showFailure(failure)
    }
  }

  onScopeDispose(EventBus.on('open-service-agreement-dialog', open))
  watch(
    () => store.state.userInfo,
    (user) => {
      if (user.show_service_agreement && featurePerimeter.isShowServiceAgreement()) open()
    },
    { immediate: true },
  )
  // without a session nothing can be accepted, and the dialog would cover the sign-in page
  watch(
    () => store.state.isLogin,
    (isLogin) => {
      if (!isLogin) close()
    },
  )

  return reactive({ isVisible, agree, close })
}
