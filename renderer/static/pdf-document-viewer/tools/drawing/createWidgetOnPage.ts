import type { AnnotationWidget, WidgetConfig } from '@viewer/annotations/AnnotationWidget'
import { createPageInfoReader } from '@viewer/annotations/createPageInfoReader'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { PageView } from '@viewer/core/library/PageView'
import type { UIManager } from '../UIManager'
import { createWidgetByType } from './createWidgetByType'

/** A widget that lies above all others of its page. The page need not have been drawn yet. */
export function createWidgetOnPage(
  { app, widgetManager }: UIManager,
  data: AnnotationData,
  pageView: PageView,
  config?: WidgetConfig,
): AnnotationWidget {
  const parameters = {
    data,
    pdfPage: pageView.pdfPage,
    getPageInfo: createPageInfoReader(pageView),
    annotationService: app.annotationService,
    zIndex: widgetManager.getMaxZIndex(data.pageNumber) + 1,
  }
  return createWidgetByType(data.subtype, parameters, config)
}
