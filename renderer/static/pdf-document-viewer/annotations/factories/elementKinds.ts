/*
 * Links annotation types to the classes that display them and, for some kinds, to a function that
 * makes classes for custom types. `AnnotationElementFactory` looks up a record's type here:
 * without an entry there is no element, and with one it constructs either `Element` or a
 * registered custom class. The presence of `createCustomClass` therefore also decides whether a
 * record's custom type is considered at all.
 */
import { AnnotationType } from '@viewer/core/viewerUtils'
import type { AnnotationElementClass, CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { InkAnnotationElement } from '../ink/InkAnnotationElement'
import { LineAnnotationElement } from '../line/LineAnnotationElement'
import { createCustomLinkClass, LinkAnnotationElement } from '../link/LinkAnnotationElement'
import { createCustomPolygonClass, PolygonAnnotationElement } from '../poly/PolygonAnnotationElement'
import { createCustomPolyLineClass, PolyLineAnnotationElement } from '../poly/PolyLineAnnotationElement'
import { PopupAnnotationElement } from '../popup/PopupAnnotationElement'
import { createCustomSelectTextClass, SelectTextAnnotationElement } from '../selection/SelectTextAnnotationElement'
import { createCustomSquareClass, SquareAnnotationElement } from '../square/SquareAnnotationElement'
import { StampAnnotationElement } from '../stamp/StampAnnotationElement'
import { createCustomTableClass, TableAnnotationElement } from '../table/TableAnnotationElement'
import { TextDiffAnnotationElement } from '../textDiff/TextDiffAnnotationElement'
import {
  createCustomHighlightClass,
  createCustomStrikeOutClass,
  createCustomUnderlineClass,
  HighlightAnnotationElement,
  StrikeOutAnnotationElement,
  UnderlineAnnotationElement,
} from '../textMarkup/textMarkupElements'
import { TextAnnotationElement } from '../textNote/TextAnnotationElement'

export interface ElementKind {
  /**
   * Also the fallback for a record whose custom type is not registered: the lookup of the custom
   * class gives undefined, and this class is constructed instead.
   */
  Element: AnnotationElementClass
  /** Present for the kinds under which custom types can be registered. */
  createCustomClass?(config: CustomAnnotConfig): CustomAnnotClass
}

/**
 * `Partial` makes a reader check for a type that has no entry. Giving `Text`, `Line`, `Ink` or
 * `TextDiff` a `createCustomClass` is not enough to support custom types there, because
 * `createShape` in the data factory makes their records without one. Its switch and this table
 * have to change together.
 */
export const ELEMENT_KINDS: Readonly<Partial<Record<AnnotationType, ElementKind>>> = {
  [AnnotationType.Text]: { Element: TextAnnotationElement },
  [AnnotationType.Link]: { Element: LinkAnnotationElement, createCustomClass: createCustomLinkClass },
  [AnnotationType.Line]: { Element: LineAnnotationElement },
  [AnnotationType.Square]: { Element: SquareAnnotationElement, createCustomClass: createCustomSquareClass },
  [AnnotationType.Polygon]: { Element: PolygonAnnotationElement, createCustomClass: createCustomPolygonClass },
  [AnnotationType.PolyLine]: { Element: PolyLineAnnotationElement, createCustomClass: createCustomPolyLineClass },
  [AnnotationType.Highlight]: { Element: HighlightAnnotationElement, createCustomClass: createCustomHighlightClass },
  [AnnotationType.Underline]: { Element: UnderlineAnnotationElement, createCustomClass: createCustomUnderlineClass },
  [AnnotationType.StrikeOut]: { Element: StrikeOutAnnotationElement, createCustomClass: createCustomStrikeOutClass },
  [AnnotationType.Stamp]: { Element: StampAnnotationElement },
  [AnnotationType.Ink]: { Element: InkAnnotationElement },
  [AnnotationType.Popup]: { Element: PopupAnnotationElement },
  [AnnotationType.Table]: { Element: TableAnnotationElement, createCustomClass: createCustomTableClass },
  [AnnotationType.SelectText]: { Element: SelectTextAnnotationElement, createCustomClass: createCustomSelectTextClass },
  [AnnotationType.TextDiff]: { Element: TextDiffAnnotationElement },
}
