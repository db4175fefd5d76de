import { getForcedOptions } from '@viewer/core/buildSwitches'
import { restoreIconSprite } from '@viewer/core/icons/injectIconSprite'
import { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import { getViewerConfiguration, viewerTemplate } from '@viewer/core/viewerBundle'
import { buildAppOptions } from './options/buildAppOptions'
import type { ViewerAppOptions } from './options/ViewerAppOptions'
import { validateAppOptions } from './options/validateAppOptions'
import { PdfViewerApp } from './PdfViewerApp'

/**
 * Puts a viewer into the container, which has to stay in the page until the viewer's `destroy`. The document at
 * `defaultUrl` is opened afterwards: `readyPromise` tells that it is shown, "documenterror" that it cannot be.
 */
export function createViewer(container: HTMLElement | null | undefined, given: ViewerAppOptions): PdfViewerApp {
  const options = buildAppOptions(given)
  options.setAll(getForcedOptions())
  validateAppOptions(options)
  if (!container) throw new Error('appContainer不存在')

  restoreIconSprite()
  container.append(...Object.assign(document.createElement('template'), { innerHTML: viewerTemplate }).content.children)
  const app = new PdfViewerApp({ ...getViewerConfiguration(container), eventBus: new ViewerEventBus() }, options)
  if (options.get('disableViewerToolbar')) {
    app.appConfig.sidebar.outerContainer.classList.add('toolbarDisabled')
    // The bar is a part of the toolbar, and would be hidden with it.
    container.prepend(app.loadingBar.bar)
  }
  return app
}
