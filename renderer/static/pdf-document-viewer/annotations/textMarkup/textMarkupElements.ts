/*
 * Connects the highlight, underline and strike-out widgets to annotation elements that can't be
 * resized. The shared base class builds the view and copies the covered text; each subclass only
 * chooses its widget. The functions at the end derive custom classes from these elements through
 * createCustomClass.
 */
import { AnnotationType, copyTextToClipboard } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import type { ElementParameters } from '../ElementParameters'
import { HighlightWidget } from './HighlightWidget'
import type { TextMarkupWidget } from './TextMarkupWidget'
import { StrikeOutWidget, UnderlineWidget } from './textLineWidgets'

abstract class TextMarkupAnnotationElement<Widget extends TextMarkupWidget> extends AnnotationElement<Widget> {
  constructor(parameters: ElementParameters) {
    super(parameters, { ignoreBorder: true })
    // Set before buildView, so that the view is built with resizing already off.
    this.isResizeEnable = false
    // Calls from here reach the subclass's createWidget, which is a method and not a field, and so
    // is available before the subclass's constructor has finished.
    this.buildView()
  }

  /**
   * Asks the widget for the text again instead of reading its `text`, which stays empty until the
   * first request has succeeded. If this request fails, the promise rejects and nothing is copied.
   */
  async copy(): Promise<void> {
    copyTextToClipboard(await this.widget.getText())
  }
}

export class HighlightAnnotationElement extends TextMarkupAnnotationElement<HighlightWidget> {
  createWidget(parameters: WidgetParameters, config: WidgetConfig): HighlightWidget {
    return new HighlightWidget(parameters, config)
  }
}

export class UnderlineAnnotationElement extends TextMarkupAnnotationElement<UnderlineWidget> {
  createWidget(parameters: WidgetParameters, config: WidgetConfig): UnderlineWidget {
    return new UnderlineWidget(parameters, config)
  }
}

export class StrikeOutAnnotationElement extends TextMarkupAnnotationElement<StrikeOutWidget> {
  createWidget(parameters: WidgetParameters, config: WidgetConfig): StrikeOutWidget {
    return new StrikeOutWidget(parameters, config)
  }
}

/**
 * Resizing is switched off in the options as well, as for the two functions below; they differ
 * only in base class and annotation type.
 */
export function createCustomHighlightClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(HighlightAnnotationElement, AnnotationType.Highlight, config, { isResizeEnable: false })
}

export function createCustomUnderlineClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(UnderlineAnnotationElement, AnnotationType.Underline, config, { isResizeEnable: false })
}

export function createCustomStrikeOutClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(StrikeOutAnnotationElement, AnnotationType.StrikeOut, config, { isResizeEnable: false })
}
