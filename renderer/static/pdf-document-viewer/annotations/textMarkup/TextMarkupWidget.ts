import { AnnotationWidget, type WidgetConfig, type WidgetData, type WidgetParameters } from '../AnnotationWidget'

/** What highlights, underlines and strike-outs share: shapes on runs of text, and that text. */
export abstract class TextMarkupWidget extends AnnotationWidget {
  /** The covered text; empty until the engine has answered, and when it could not. */
  text = ''

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    this.getText().then(
      (text) => {
        this.text = text
      },
      // The mark is drawn all the same, and copying it asks again.
      () => {},
    )
  }

  override onOutlineUpdated(): void {
    super.onOutlineUpdated()
    this.drawRuns()
  }

  override toData(): WidgetData {
    return { ...super.toData(), quadPoints: this.data.quadPoints, text: this.text }
  }

  protected abstract drawRuns(): void
}
