import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createSvgElement, setAttributes } from '@viewer/core/viewerUtils'
import { AnnotationWidget, type WidgetConfig, type WidgetParameters } from '../AnnotationWidget'
import { isOnSameSpot } from '../trackDrag'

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
    this.#keepClosedForTools(link)
    link.append(content)
    content.append(link)
    return content
  }

  /** Whoever selects the words under the link, or draws on it, ends with a click on it as well. */
  #keepClosedForTools(link: SVGElement): void {
    let press: MouseEvent | undefined
    let isForTool = false
    link.addEventListener('mousedown', (event) => {
      press = event
      isForTool = this.parameters.annotationService.isToolClick(event)
    })
    link.addEventListener('click', (event) => {
      const isByMouse = event.detail > 0
      if (isByMouse && press && (isForTool || !isOnSameSpot(press, event))) event.preventDefault()
    })
  }
}
