/*
 * Chooses the widget class for a kind of annotation and constructs it with a merged configuration.
 * A table maps each kind with a shape of its own to its class and, where needed, to fixed settings
 * or handlers that pass the widget's changes on to its event bus. Whether the record has an
 * identification type is decided separately, from its custom type, and applies to whatever class
 * was chosen.
 */
import type { AnnotationWidget, WidgetConfig, WidgetParameters } from '@viewer/annotations/AnnotationWidget'
import { isIdentificationType } from '@viewer/annotations/customTypes/CustomAnnotConfig'
import { InkWidget } from '@viewer/annotations/ink/InkWidget'
import { LineWidget } from '@viewer/annotations/line/LineWidget'
import { PolygonWidget } from '@viewer/annotations/poly/PolygonWidget'
import { PolyLineWidget } from '@viewer/annotations/poly/PolyLineWidget'
import { TextSelectionWidget } from '@viewer/annotations/selection/TextSelectionWidget'
import { SquareWidget } from '@viewer/annotations/square/SquareWidget'
import { TableWidget } from '@viewer/annotations/table/TableWidget'
import { HighlightWidget } from '@viewer/annotations/textMarkup/HighlightWidget'
import { StrikeOutWidget, UnderlineWidget } from '@viewer/annotations/textMarkup/textLineWidgets'
import { TextWidget } from '@viewer/annotations/textNote/TextWidget'
import { ViewerEventName } from '@viewer/core/viewerUtils'

const { SELECTION_CHANGED, WIDGET_POLYGON_VERTEX_CHANGED, WIDGET_POLYLINE_VERTEX_CHANGED } = ViewerEventName

interface WidgetKind {
  Widget: new (parameters: WidgetParameters, config: WidgetConfig) => AnnotationWidget
  config?: WidgetConfig
}

/**
 * `Partial` makes a lookup possibly undefined, which forces the caller to handle kinds without an
 * entry.
 */
const WIDGET_KINDS: Readonly<Partial<Record<string, WidgetKind>>> = {
  SelectText: {
    Widget: TextSelectionWidget,
    config: { events: { onSelectionChange: (widget) => widget.eventBus.dispatch(SELECTION_CHANGED, widget) } },
  },
  PolyLine: {
    Widget: PolyLineWidget,
    config: {
      events: { onVertexChanged: (widget) => widget.eventBus.dispatch(WIDGET_POLYLINE_VERTEX_CHANGED, widget) },
    },
  },
  Polygon: {
    Widget: PolygonWidget,
    config: {
      events: { onVertexChanged: (widget) => widget.eventBus.dispatch(WIDGET_POLYGON_VERTEX_CHANGED, widget) },
    },
  },
  Line: { Widget: LineWidget, config: { ignoreBorder: true } },
  Table: { Widget: TableWidget },
  Ink: { Widget: InkWidget },
  Text: { Widget: TextWidget },
  Highlight: { Widget: HighlightWidget },
  Underline: { Widget: UnderlineWidget },
  StrikeOut: { Widget: StrikeOutWidget },
}

/** A widget that stands alone, for a record of the kind `subtype`. A kind without a shape of its own is a square. */
export function createWidgetByType(
  subtype: string | undefined,
  parameters: WidgetParameters,
  config: WidgetConfig = {},
): AnnotationWidget {
  // `Square` itself has no entry and gets its class through this fallback, like any unlisted kind.
  const kind = WIDGET_KINDS[subtype ?? ''] ?? { Widget: SquareWidget }
  const isIdentification = isIdentificationType(parameters.data.customType)
  // Later spreads win: the settings of the kind replace those of the caller, and the two
  // identification flags replace both. The merge is shallow, so for a kind with `events`, such as
  // `Polygon`, handlers passed by the caller under that key are dropped as a whole.
  return new kind.Widget(parameters, {
    ...config,
    ...kind.config,
    useViewRotation: isIdentification,
    allowCrossPageBoundary: isIdentification,
  })
}
