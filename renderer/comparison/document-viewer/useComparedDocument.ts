import type { PdfViewerApp } from '@viewer/index'
import { isEqual } from 'lodash-es'
import { type EmitFn, type Ref, shallowRef, watch } from 'vue'
import { BlockIdentificationTools } from '@/identification/BlockIdentificationTools'
import { platformPerimeter } from '@/session/perimeters'
import type { FileInfo } from '@/session/protocol/CompareInfo'
import { store } from '@/store/store'
import { registerAnnotationTypes, registerOwnTypes } from './annotationTypes'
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
interface OpenDocument {
  app: PdfViewerApp
  predictionTools: BlockIdentificationTools
  marks: PageMarks
  hoverFocus: HoverFocus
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
      opened.value = { app, predictionTools, marks, hoverFocus: new HoverFocus((id) => app.getAnnotationById(id)) }
      signal.addEventListener('abort', () => {
        opened.value = undefined
        currentPageNumber.value = 1
      })
      registerOwnTypes(app)
      registerAnnotationTypes(app, inputs.annotationTypes ?? [])
      app.changeAnnotationType('Null')
      listen(opened.value, signal)
      if (platformPerimeter.isBravosin()) setScale('page-fit')
      emit('document-ready')
    },
    onFailure: () => emit('document-failed'),
  })

  function listen({ app, predictionTools, marks, hoverFocus }: OpenDocument, signal: AbortSignal) {
    function onPageChanging({ pageNumber }: { pageNumber: number }) {
      currentPageNumber.value = pageNumber
      emit('page-changed', pageNumber)
    }

    function onPageRendered({ pageNumber }: { pageNumber: number }) {
      const page = pageNumber - 1
      const rotation = inputs.fileInfo?.pageInfo?.find((info) => Number(info.page) === page)?.ret_rotation
      if (rotation) predictionTools.rotatePage({ pageNumber, rotation: -rotation })
      marks.drawPage(page)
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
      opened.value.app.removeAllAnnotation()
      for (const page of getRenderedPages()) opened.value.marks.drawPage(page)
    },
  )

  function getRenderedPages(): number[] {
    return opened.value?.app.getMountedPages().map(({ id }) => id - 1) ?? []
  }

  function setScale(value: string | number = 'page-width') {
    scale.value = value
    opened.value?.app.toolbarControl.setViewerScale(value)
  }

  return { opened, currentPageNumber, scale, getRenderedPages, setScale }
}
