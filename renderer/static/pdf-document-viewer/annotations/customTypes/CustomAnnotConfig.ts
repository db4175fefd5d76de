import type { DatasetEntry } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from '../AnnotationElement'
import type { DomEventName } from '../annotationEvents'
import type { ElementParameters } from '../ElementParameters'

export const DEFAULT_ELEMENT_EVENTS: readonly DomEventName[] = [
  'click',
  'mouseenter',
  'mouseleave',
  'dblclick',
  'mousedown',
]

/** A named variant of a built-in kind. */
export interface CustomAnnotConfig {
  customType: string
  /** Default true. Only squares and tables can be resized. */
  isResizeEnable?: boolean
  /** Default true: the annotation and its tags are shown without focus too. */
  isAlwaysShow?: boolean
  /** Implies `isAlwaysShow`. */
  isAlwaysShowControlBar?: boolean
  classNames?: string[]
  /** The element reacts to no pointer event. */
  locked?: boolean
  /** Default false, unlike the built-in kinds. */
  autoFocusOnClick?: boolean
  autoFocusOnEnter?: boolean
  dataset?: DatasetEntry[]
  /** The DOM events that go to the application bus, as "annot-" and their name. */
  events?: readonly DomEventName[]
}

export type AnnotationElementClass = new (parameters: ElementParameters) => AnnotationElement

export type CustomAnnotClass = AnnotationElementClass & { readonly ParentType: AnnotationType }

/** True for the name of a built-in kind, and for its number written as text. */
export function isBuiltinType(type: string): boolean {
  return Object.hasOwn(AnnotationType, type)
}

/** Annotations of such a type are shown only, turn with the viewer alone and may leave the page. */
export function isIdentificationType(customType?: string): boolean {
  return customType?.includes('tormel-identification') ?? false
}
