/*
 * Shows a line whose ends can be dragged. The element and its widget share one resize ability:
 * each step of a drag changes the widget's line and then updates the element, and the end of the
 * drag is announced by the element.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { ViewerEventName } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { ElementParameters } from '../ElementParameters'
import { LINE_RESIZE_POINTS } from '../resize/LineResizeAbility'
import type { ResizeAbility } from '../resize/ResizeAbility'
import { LineWidget } from './LineWidget'

export class LineAnnotationElement extends AnnotationElement<LineWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters, { ignoreBorder: true })
    this.isResizeEnable = true
    this.resizePoints = LINE_RESIZE_POINTS
    this.resizeAbility = this.createResizeAbility()
    this.buildView()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): LineWidget {
    return new LineWidget(parameters, config)
  }

  override createResizeAbility(): ResizeAbility {
    // Replaces the ability that the widget made in its own constructor, whose callbacks update the
    // widget alone and send the event in the widget's name.
    this.widget.resizeAbility = this.widget.createResizeAbility({
      onDimensionsUpdated: (line) => {
        // The widget goes first, because `setLine` derives the new outline that the element then
        // has to follow.
        this.widget.setLine(line)
        this.onOutlineUpdated()
      },
      onResizeDone: () => this.announce(ViewerEventName.RESIZE_END),
    })
    return this.widget.resizeAbility
  }

  override check(): boolean {
    return this.widget.validate()
  }

  override toJSON(): AnnotationData {
    return { ...super.toJSON(), lineCoordinates: this.widget.getLineCoordinates() }
  }
}
