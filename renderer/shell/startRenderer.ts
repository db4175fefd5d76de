import { provideGlobalConfig } from 'element-plus'
import ja from 'element-plus/es/locale/lang/ja'
import zhCn from 'element-plus/es/locale/lang/zh-cn'
import { noop } from 'lodash-es'
import { type Component, createApp } from 'vue'
import type { RouteLocationRaw, Router } from 'vue-router'
import { fetchedComponent } from '@/base/fetchedComponent'
import { i18n } from '@/base/i18n'
import { offerRetry } from '@/base/notices/offerRetry'
import { loadCipher } from '@/session/cipher/loadCipher'
import { installDesktopFetch } from '@/session/desktopFetch'
import { isDesktop } from '@/session/isDesktop'
import { connectSession } from '@/session/sessionLinks'
import { installWorkbench } from '@/session/workbench/installWorkbench'
import { store } from '@/store/store'
import App from './App.vue'
import { createPageRouter } from './routes/router'
import { establishSession } from './start/establishSession'
import { ignoreSecondClicks } from './start/ignoreSecondClicks'
import { leaveKeysToControls } from './start/leaveKeysToControls'
import { leaveKeysToInputMethods } from './start/leaveKeysToInputMethods'
import { readStartAddress, type StartAddress } from './start/readStartAddress'
import { refuseStrayFiles } from './start/refuseStrayFiles'
import { replaceDeniedStorage } from './start/replaceDeniedStorage'
import StartFailure from './start/StartFailure.vue'
import { reportFailure, setupErrorTrack } from './start/setupErrorTrack'
import { takeAccessToken } from './start/takeAccessToken'

/** Finds out who the user is, then shows the page. What it installs stays for the page's life. */
export async function startRenderer(): Promise<void> {
  replaceDeniedStorage()
  await loadCipher()
  installWorkbench()
  refuseStrayFiles()
  ignoreSecondClicks()
  leaveKeysToInputMethods()
  leaveKeysToControls()
  if (isDesktop()) installDesktopFetch()

  const accessToken = takeAccessToken()
  const router = createPageRouter()
  offerUnopenedScreens(router)

  let redirecting: Promise<unknown> | undefined
  function push(to: RouteLocationRaw) {
    const navigation = router.push(to)
    redirecting = navigation.catch(() => {})
    return navigation
  }
  const address = readStartAddress(router)
  // A share link's visitor has no sign-in route to be sent to.
  connectSession({ store, router: address.shareKey ? undefined : { push, hasRoute: router.hasRoute }, reportFailure })

  const start = () => establishSession(address, accessToken)
  const failure = await start()
  if (failure) await awaitRetry(failure, start)
  // Installed, the router opens the page's address, and would cut short a redirect to sign-in.
  await redirecting

  const app = createApp(rootComponent(address, router))
  await setupErrorTrack(app, router)
  const isJapanese = i18n.locale === 'jp'
  if (isJapanese) document.documentElement.lang = 'ja'
  provideGlobalConfig({ locale: isJapanese ? ja : zhCn }, app, true)
  app.use(router).mount('#app')
}

/** Shows why the page could not start, until a try of the user's succeeds. */
function awaitRetry(failure: string, start: () => Promise<string | undefined>): Promise<void> {
  return new Promise((resolve) => {
    const app = createApp(StartFailure, {
      failure,
      start,
      onStarted() {
        app.unmount()
        resolve()
      },
    })
    app.mount('#app')
  })
}

function rootComponent({ shareKey, isDemo }: StartAddress, router: Router): Component {
  if (shareKey) return fetchedComponent(() => import('./share/SharePage.vue'))
  if (isDemo) return fetchedComponent(() => router.isReady().then(() => import('@/results/DiffResult/DiffResult.vue')))
  return App
}

/** Screens are fetched when first opened, so without a connection a click would otherwise do nothing at all. */
function offerUnopenedScreens(router: Router): void {
  let withdraw = () => {}
  router.onError((failure, to) => {
    console.error('The screen could not be opened:', failure)
    // ended only after the next one has begun, so that the notice stays
    const withdrawFormer = withdraw
    withdraw = offerRetry(() => router.push(to).catch(noop))
    withdrawFormer()
  })
  router.afterEach(() => withdraw())
}
