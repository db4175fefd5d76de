import { GlobalAppOptions } from '@viewer/core/GlobalAppOptions'
import { RenderEngine } from '@viewer/core/RenderEngine'
import { addL10nResourceLink } from '@viewer/core/viewerUtils'
import { deriveResourceAddresses } from './deriveResourceAddresses'
import { APP_OPTION_ALIASES, DEFAULT_APP_OPTIONS, type ViewerAppOptions } from './ViewerAppOptions'

/** A new store with the caller's options, the defaults for the rest, and the addresses of the viewer's files. */
export function buildAppOptions(given: ViewerAppOptions): GlobalAppOptions {
  const options = new GlobalAppOptions()
  for (const [key, value] of Object.entries(given)) options.set(APP_OPTION_ALIASES[key] ?? key, value)
  for (const [key, value] of Object.entries(DEFAULT_APP_OPTIONS)) options.userOptions[key] ??= value

  const showOwnAnnotations = options.get('showPdfSelfAnnotation')
  if (showOwnAnnotations !== undefined) {
    console.error(
      'The option "showPdfSelfAnnotation" has been removed. Use "disableDocAnnotation" instead; see ViewerAppOptions.',
    )
    options.set('disableDocAnnotation', !showOwnAnnotations)
  }

  const resourcePath = options.get('resourcePath')
  if (!resourcePath) return options
  const { engine, library, locale } = deriveResourceAddresses(resourcePath)
  addL10nResourceLink(locale)
  options.setAll(library)
  if (options.get('renderEngine') === RenderEngine.PDFIUM) options.setAll(engine)
  return options
}
