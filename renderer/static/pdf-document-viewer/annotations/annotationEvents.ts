import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { AnnotationElement } from './AnnotationElement'
import type { AnnotationWidget } from './AnnotationWidget'

/** The events of the application bus whose payload is the element they are about. */
export type ElementEventName =
  | 'annot-rendered'
  | 'annot-created'
  | 'annot-destroyed'
  | 'annot-focus'
  | 'blur'
  | 'show-ctrl'
  | 'hide-ctrl'
  | 'outline-change'
  | 'change-custom-type'
  | 'move-end'
  | 'resize-end'
  | 'vertex-changed'

/** The DOM events that an element can pass on. "focus" cannot be: "annot-focus" means something else. */
export type DomEventName = Exclude<keyof HTMLElementEventMap, 'focus'>
export type ForwardedEventName = `annot-${DomEventName}`

export interface AnnotationDomEvent {
  eventName: ForwardedEventName
  annotation: AnnotationElement
  event: Event
}

export interface AnnotationRemovedEvent {
  data: AnnotationData
  /** The change was made in this viewer and is to be sent to those who share the document. */
  triggerRemote: boolean
}

export interface AnnotationUpdatedEvent extends AnnotationRemovedEvent {
  /** The record is to be drawn at once. */
  forceRender: boolean
}

/** The events of the drawing tools that the application passes on to its own bus. */
interface PublicWidgetEvents {
  'widget-created': AnnotationWidget
  'widget-drawing-end': AnnotationWidget
  'widget-polygon-vertex-changed': AnnotationWidget
  'widget-polyline-vertex-changed': AnnotationWidget
  'selection-changed': AnnotationWidget
  'text-selected': AnnotationWidget
  'text-copied': AnnotationWidget[]
}

declare module '@viewer/core/library/ViewerEvents' {
  interface ViewerEvents
    extends Record<ElementEventName, AnnotationElement>,
      Record<ForwardedEventName, AnnotationDomEvent>,
      Omit<PublicWidgetEvents, 'selection-changed'> {
    /** Sent with the live selection, or with one that is stored as a record. */
    'selection-changed': AnnotationWidget | AnnotationElement
    'annot-updated': AnnotationUpdatedEvent
    'annot-removed': AnnotationRemovedEvent
  }
}

/** The events of the drawing tools' bus. */
export interface WidgetEvents extends PublicWidgetEvents {
  /** The widgets that one gesture has made on several pages, in page order. */
  'across-page-widgets-drawing-end': AnnotationWidget[]
  'widget-destroyed': AnnotationWidget
  'show-widget-toolbar': AnnotationWidget
  'hide-widget-toolbar': AnnotationWidget
  'update-widget-toolbar': AnnotationWidget
  'resize-end': AnnotationWidget
}
