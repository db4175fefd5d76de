import type { TextDiffMarkSource } from '@viewer/annotations/AnnotationService'
import type { SharedAnnotations } from '@viewer/annotations/LayerApplication'
import type { TextService } from '@viewer/core/SelectTextService'
import type { TextDiffUIService } from '@viewer/tools/drawing/TextDiffUIService'
import type { SidebarList } from '@viewer/tools/sidebar/SidebarTab'
import type { Extension } from './Extension'

export interface CollaborationExtension extends Extension, SharedAnnotations {
  /** The shared document: page records and annotation records, each as it is or as JSON text. */
  readonly collabState?: { objects?: Record<string, unknown> } | null
}

export interface PopupListExtension extends Extension {
  readonly popupList?: SidebarList | null
  setPopupAnnotationToActive(id: string): void
  activate(): unknown
}

export interface TextDiffExtension extends Extension, TextDiffMarkSource {
  readonly textDiffUIService: TextDiffUIService
  readonly textDiffAnnotationRender: { startRender(keepRendering: boolean): void; stopRender(): void }
  activate(): unknown
}

export interface OcrTextExtension extends Extension, TextService {
  getPageChars(pageIndex: number): readonly unknown[]
}

/** The names under which the viewer itself looks for extensions, with what it then relies on. */
export interface KnownExtensions {
  collaboration: CollaborationExtension
  popupList: PopupListExtension
  'text-diff': TextDiffExtension
  selectOcrText: OcrTextExtension
}
