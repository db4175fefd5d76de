import type { CharStyle, Layer as DocumentLayer } from '@platform/pdf-engine/EngineBindings'
import type { PageRect } from '../ElementBlockInfo'

export type { CharStyle, DocumentLayer }

/** Two character indexes. As a range: the first character and the one after the last. */
export type IndexPair = [number, number]

export interface EnginePageInfo {
  /** Degrees, clockwise. */
  rotate: number
  ref: null
  userUnit: 1
  view: PageRect
}

/** Texts are as the document stores them (dates begin "D:"), and empty when it has none. */
export interface DocumentMetadata {
  Title: string
  Author: string
  Subject: string
  Keywords: string
  Creator: string
  Producer: string
  CreationDate: string
  ModDate: string
  Trapped: { name: string }
  IsLinearized: boolean
  IsSignaturesPresent: boolean
  IsXFAPresent: boolean
  PDFFormatVersion: string
  IsCollectionPresent: false
  IsAcroFormPresent: false
  Language: null
}

export interface BookmarkRecord {
  index: number
  /** The parent's `index`, -1 at the top level. */
  parent: number
  /** Page index, -1 for a bookmark without a target. */
  page: number
  level: number
  /** The `index` of each child. */
  children: number[]
  title: string
}

export interface PointColor {
  color: [r: number, g: number, b: number]
}

export interface PageImageOptions {
  page: number
  /** Size of the image in whole pixels, after the rotation. */
  width: number
  height: number
  /** 0, 90, 180 or 270 degrees on top of the page's own rotation. */
  rotation: number
  /** Accepted and not used. */
  annotationMode?: number
  bytesPerPixel?: 4
  layers?: DocumentLayer[] | null
  watermark?: number
  /** With all annotations that belong on paper. On the screen the viewer draws most kinds itself. */
  forPaper?: boolean
}
