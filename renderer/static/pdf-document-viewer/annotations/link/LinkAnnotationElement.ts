/*
 * Shows a link widget as an annotation that can't be resized or focused by a click, and derives
 * custom link types with the same limits.
 */
import { AnnotationType } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import type { ElementParameters } from '../ElementParameters'
import { LinkWidget } from './LinkWidget'

export class LinkAnnotationElement extends AnnotationElement<LinkWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters, { ignoreBorder: true })
    // Both flags are set after `super`, so they replace what the base class chose, and before the
    // view is built.
    this.isResizeEnable = false
    this.autoFocusOnClick = false
    this.buildView()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): LinkWidget {
    return new LinkWidget(parameters, config)
  }
}

/** A link never takes the focus, so a custom one always shows its control bar. */
export function createCustomLinkClass(config: CustomAnnotConfig): CustomAnnotClass {
  // Repeats the two flags of the constructor above and adds two that it doesn't set: no focus on
  // entering, and the permanent control bar.
  return createCustomClass(LinkAnnotationElement, AnnotationType.Link, config, {
    isResizeEnable: false,
    autoFocusOnClick: false,
    autoFocusOnEnter: false,
    isAlwaysShowControlBar: true,
  })
}
