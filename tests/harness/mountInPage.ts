import 'element-plus/dist/index.css'
import { onTestFinished } from 'vitest'
import { createApp, type VNode } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { notification } from '@/base/notices/notification'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'

/** Shows a part of a result page with the real store and a router of its own, until the running test ends. */
export async function mountInPage(render: () => VNode, height = 600) {
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/result?resultId=7')

  const room = document.body.appendChild(document.createElement('div'))
  room.style.cssText = `display: flex; height: ${height}px; margin-left: 500px; width: max-content`
  const disconnect = connectSession({ store })
  const app = createApp({ render }).use(router)
  app.mount(room)

  onTestFinished(() => {
    app.unmount()
    room.remove()
    disconnect()
    notification.close()
    store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')
  })
  return { room, router }
}
