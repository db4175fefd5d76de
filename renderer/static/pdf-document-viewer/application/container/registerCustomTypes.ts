/*
 * Registers a document's custom kinds of mark with its viewer and adds their styles to the layout
 * as CSS. `customType` ties the two together, as the class in the selector and among the class
 * names.
 */
import { toDatasetEntries } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'
import { buildStyleSheet } from './buildStyleSheet'
import type { ContainerLayout } from './ContainerLayout'
import type { ContainerCustomType } from './DocumentEntry'

export function registerCustomTypes(app: PdfViewerApp, types: readonly ContainerCustomType[], layout: ContainerLayout) {
  for (const { type, style, dataset = [], classNames = [], ...config } of types) {
    const { customType } = config
    // Unescaped, a name such as `a.b` would select two classes.
    const selector = `.pdf-document-viewer .annotation-canvas .annotation.${CSS.escape(customType)}`
    if (style) layout.addStyleSheet(buildStyleSheet(style, selector))
    // The defaults follow the spread and use `??`, so an explicit false is kept.
    app.registerAnnotation(type, {
      ...config,
      isAlwaysShow: config.isAlwaysShow ?? false,
      isResizeEnable: config.isResizeEnable ?? false,
      autoFocusOnClick: config.autoFocusOnClick ?? true,
      autoFocusOnEnter: config.autoFocusOnEnter ?? true,
      dataset: toDatasetEntries(dataset),
      classNames: [...classNames, customType],
    })
  }
}
