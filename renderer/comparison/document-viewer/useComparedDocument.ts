import type { PdfViewerApp } from '@viewer/index'
import { isEqual } from 'lodash-es'
import { type EmitFn, onScopeDispose, type Ref, shallowRef, watch } from 'vue'
import { rememberAnswers } from '@/base/timing/rememberAnswers'
import { getElementBlockRecognition, type PredictionBlock } from '@/session/api/compareResults'
import { platformPerimeter } from '@/session/perimeters'
import type { FileInfo } from '@/session/protocol/CompareInfo'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { getUserInfo } from '@/session/signIn/api'
import { store } from '@/store/store'
import { BlockIdentificationTools } from '../identification/BlockIdentificationTools'
import { registerAnnotationTypes, registerOwnTypes, TOOLS_BOX } from './annotationTypes'
import { comparisonViewerOptions } from './comparisonViewerOptions'
import { HoverFocus } from './HoverFocus'
import type { Mark } from './PageAnnotation'
import { type MarkInputs, PageMarks } from './PageMarks'
import { useViewerApp } from './useViewerApp'

export interface DocumentInputs extends MarkInputs {
  pdfUrl?: string
  fileInfo?: FileInfo
}

export interface DocumentEvents {
  'document-ready': []
  'document-failed': []
  /** Counted from 1. */
  'page-changed': [pageNumber: number]
  /** Counted from 0. The page has its marks by then. */
  'page-rendered': [page: number]
  'annotation-rendered': [mark: Mark]
}

/** A document that is open and knows the types of the marks. */
export interface OpenDocument {
  app: PdfViewerApp
  predictionTools: BlockIdentificationTools
  marks: PageMarks
  hoverFocus: HoverFocus
  /** The blocks that the server recognised on a page, counted from 0. Each page is asked for once. */
  getBlocks(compareId: CompareId, fileId: number, page: number): Promise<PredictionBlock[]>
  /** Ends with the document. */
  signal: AbortSignal
}

/** A tool that keeps something of its own on the pages, beside the marks. */
export interface PageOverlay {
  /** Counted from 0. */
  onPageRendered?(page: number): void
  /** All but the user's boxes have been taken off the pages, the tool's too, and the marks have been drawn anew. */
  onMarksRemoved?(): void
}

export type ComparedDocument = ReturnType<typeof useComparedDocument>

async function fetchBlocks(compareId: CompareId, fileId: number, page: number): Promise<PredictionBlock[]> {
  return Object.values((await getElementBlockRecognition(compareId, fileId, page)).data).flat()
}

/**
 * A viewer loads its document by itself, and part of it only when a page is shown. If that fails because the session has
 * ended, this request is refused too, and leads to the sign-in.
 */
function askWhetherSignedIn() {
  const { isLogin, userInfo } = store.state
  // whoever reads by a link needs no session
  if (isLogin && userInfo.id !== undefined) getUserInfo().catch(() => {})
}

/** Opens the document in the area and keeps its drawn pages marked. */
export function useComparedDocument(
  area: Readonly<Ref<HTMLElement | null>>,
  inputs: Readonly<DocumentInputs>,
  emit: EmitFn<DocumentEvents>,
) {
  const opened = shallowRef<OpenDocument>()
  const currentPageNumber = shallowRef(1)
  const scale = shallowRef<string | number>('page-width')
  const overlays = new Set<PageOverlay>()

  useViewerApp({
    area,
    pdfUrl: () => inputs.pdfUrl ?? '',
    options: () =>
      comparisonViewerOptions({
        pdfUrl: inputs.pdfUrl ?? '',
        scale: scale.value,
        isRangeLoadOn: Boolean(store.state.config.file_range_load),
        rangeInfo: inputs.fileInfo?.rangeInfo,
      }),
    onReady(app, signal) {
      const predictionTools = new BlockIdentificationTools(app)
      const marks = new PageMarks(predictionTools, inputs)
      const hoverFocus = new HoverFocus((id) => app.getAnnotationById(id))
      signal.addEventListener('abort', () => {
        opened.value = undefined
        currentPageNumber.value = 1
      })
      registerOwnTypes(app)
      registerAnnotationTypes(app, inputs.annotationTypes ?? [])
      app.changeAnnotationType('Null')
      opened.value = { app, predictionTools, marks, hoverFocus, getBlocks: rememberAnswers(fetchBlocks), signal }
      listen(opened.value)
      if (platformPerimeter.isBravosin()) setScale('page-fit')
      emit('document-ready')
    },
    onFailure() {
      emit('document-failed')
      askWhetherSignedIn()
    },
  })

  function listen({ app, predictionTools, marks, hoverFocus, signal }: OpenDocument) {
    function onPageChanging({ pageNumber }: { pageNumber: number }) {
      currentPageNumber.value = pageNumber
      emit('page-changed', pageNumber)
    }

    function onPageRendered({ pageNumber, error }: { pageNumber: number; error: unknown }) {
      if (error) askWhetherSignedIn()
      const page = pageNumber - 1
      const rotation = rotationOf(page)
      if (rotation) predictionTools.rotatePage({ pageNumber, rotation })
      marks.drawPage(page)
      for (const overlay of overlays) overlay.onPageRendered?.(page)
      emit('page-rendered', page)
    }

    function onMarkEntered({ annotation }: { annotation: Mark }) {
      if (marks.isDifference(annotation)) hoverFocus.enter(annotation)
    }

    const { on } = app.annotationManager
    on('pagechanging', onPageChanging, { signal })
    on('pagerendered', onPageRendered, { signal })
    on('annot-mouseenter', onMarkEntered, { signal })
    on('annot-rendered', (mark) => emit('annotation-rendered', mark), { signal })
  }

  // The owner builds new maps freely; only other content is worth drawing again.
  watch(
    () => inputs.pageAnnotations,
    (current, previous) => {
      if (!opened.value || isEqual(current, previous)) return
      const { annotationManager } = opened.value.app
      // The marks change with each thread that is opened or closed, and on a user's box a comment may be half written.
      const replaced = annotationManager.filter(({ data }) => data.customType !== TOOLS_BOX)
      for (const { data } of replaced) annotationManager.remove(data.id)
      for (const page of getRenderedPages()) opened.value.marks.drawPage(page)
      for (const overlay of overlays) overlay.onMarksRemoved?.()
    },
  )

  /** The degrees by which a page has to be turned to stand upright. */
  function rotationOf(page: number): number {
    return -(inputs.fileInfo?.pageInfo?.find((info) => Number(info.page) === page)?.ret_rotation ?? 0)
  }

  /** Adds an overlay for as long as the calling component lives. */
  function useOverlay(overlay: PageOverlay) {
    overlays.add(overlay)
    onScopeDispose(() => overlays.delete(overlay))
  }

  function getRenderedPages(): number[] {
    return opened.value?.app.getMountedPages().map(({ id }) => id - 1) ?? []
  }

  function setScale(value: string | number = 'page-width') {
    scale.value = value
    opened.value?.app.toolbarControl.setViewerScale(value)
  }

  return { opened, currentPageNumber, scale, getRenderedPages, setScale, rotationOf, useOverlay }
}
