import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createSvgElement, setAttributes } from '@viewer/core/viewerUtils'
import { AnnotationWidget, type WidgetConfig, type WidgetParameters } from '../AnnotationWidget'

/** Addresses come from documents; any other scheme could run script or reach local files. */
const SAFE_PROTOCOLS = ['http:', 'https:', 'ftp:', 'mailto:', 'tel:']

function isSafeAddress(url: string): boolean {
  return URL.canParse(url) && SAFE_PROTOCOLS.includes(new URL(url).protocol)
}

/** A rectangle that opens the record's address in a new window. */
export class LinkWidget extends AnnotationWidget {
  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    this.initializeByData(this.data)
  }

  override createContent(data: AnnotationData): DocumentFragment {
    const content = super.createContent(data)
    if (!data.url || !isSafeAddress(data.url)) return content
    const link = createSvgElement('a')
    setAttributes(link, { href: data.url, target: '_blank', rel: 'noopener noreferrer' })
    link.append(content)
    content.append(link)
    return content
  }
}
