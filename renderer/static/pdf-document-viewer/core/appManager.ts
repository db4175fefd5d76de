import type { GlobalAppOptions } from './GlobalAppOptions'
import type { ViewerConfiguration } from './getViewerConfiguration'
import { ViewerApplication } from './ViewerApplication/ViewerApplication'

let manager: AppManager | null = null
let activeApp: ViewerApplication | null = null

function deactivate() {
  if (!activeApp) return
  window.removeEventListener('keydown', activeApp.helper.webViewerKeyDown)
  activeApp.lifetime.removeEventListener('abort', deactivate)
  activeApp = null
}

/** Gives the window's key presses to one viewer of the page: the one that the user touched last. */
class AppManager {
  constructor(private readonly eventNames: readonly string[]) {}

  createApp(appConfig: ViewerConfiguration, appOptions: GlobalAppOptions) {
    const app = ViewerApplication.create(appConfig, appOptions)
    void this._register(app)
    return app
  }

  async _register(app: ViewerApplication) {
    await app.initializedPromise
    let isPending = false
    const requestActivation = () => {
      if (isPending) return
      isPending = true
      requestAnimationFrame(() => {
        isPending = false
        this.activateApp(app)
      })
    }
    for (const name of this.eventNames) {
      app.appConfig.sidebar.outerContainer.addEventListener(name, requestActivation, {
        passive: true,
        signal: app.lifetime,
      })
    }
  }

  activateApp(app: ViewerApplication) {
    if (app.lifetime.aborted) return
    deactivate()
    activeApp = app
    window.addEventListener('keydown', app.helper.webViewerKeyDown)
    // A viewer that has ended must neither swallow keys nor be kept in memory from here.
    app.lifetime.addEventListener('abort', deactivate)
  }
}

/** The page's one manager. Only the first call's event names count. */
export function initManager(eventNames: readonly string[]) {
  manager ??= new AppManager(eventNames)
  return manager
}

export function getActiveApp() {
  return activeApp
}
