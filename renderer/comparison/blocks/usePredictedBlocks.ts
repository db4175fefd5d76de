import { shallowReactive, shallowRef, watch } from 'vue'
import type { PredictionBlock } from '@/session/api/compareResults'
import { showFailure } from '@/session/errors/showFailure'
import { store } from '@/store/store'
import { registerAnnotationTypes } from '../document-viewer/annotationTypes'
import type { ComparedDocument } from '../document-viewer/useComparedDocument'
import { appendBlockLabel, type BlockOrigin } from './appendBlockLabel'
import { BLOCK_TYPES, kindOf, PICK_SUFFIX, predictAnnotationTypes } from './predictAnnotationTypes'

type Purpose = 'inspect' | 'pick'

/** Draws the blocks that the server recognised on the pages of one document. Pages count from 0. */
export function usePredictedBlocks(viewer: ComparedDocument, fileId: () => number) {
  const result = store.state.pdfDiffResultModule
  const inspectedPages = shallowReactive(new Set<number>())
  const requestsUnderWay = shallowRef(0)
  /** The blocks that can be picked, by the id of their marks. */
  const pickable = new Map<string, PredictionBlock>()
  /** Every drawn page asks for itself, and one message says enough. */
  let hasReportedFailure = false

  const isWanted = (page: number, purpose: Purpose) =>
    purpose === 'pick' ? result.enableSelectPredictBlock : inspectedPages.has(page)

  watch(
    viewer.opened,
    (opened) => {
      inspectedPages.clear()
      pickable.clear()
      if (opened) registerAnnotationTypes(opened.app, predictAnnotationTypes(checkPredictAnnotation))
    },
    { immediate: true, flush: 'sync' },
  )
  viewer.useOverlay({ onPageRendered: drawWanted, onMarksRemoved: drawRenderedPages })
  watch(
    () => result.enableSelectPredictBlock,
    (isOn) => (isOn ? drawRenderedPages() : clearPredictResult()),
  )
  watch(() => result.predictBlockSelected, showPicks)

  /** The comparison on screen or, where two results are shown together, this side's file in each of them. */
  function listOrigins(): BlockOrigin[] {
    const { compareDetail, twoDiffResultCompare: compares } = result
    if (compareDetail.id === undefined) return []
    const own = compares.find(({ id }) => String(id) === String(compareDetail.id))
    if (!own) return [{ compareId: compareDetail.id, fileId: fileId() }]
    const side = own.file1_id === fileId() ? 'file1_id' : 'file2_id'
    return compares.map((compare, index) => ({
      compareId: compare.id,
      fileId: compare[side] ?? -1,
      row: index + 1,
      isRS: Boolean(compare.config?.use_rs_quenvar),
    }))
  }

  function drawRenderedPages() {
    for (const page of viewer.getRenderedPages()) drawWanted(page)
  }

  function drawWanted(page: number) {
    for (const purpose of ['inspect', 'pick'] as const) if (isWanted(page, purpose)) draw(page, purpose)
  }

  async function draw(page: number, purpose: Purpose) {
    const opened = viewer.opened.value
    if (!opened) return
    requestsUnderWay.value++
    try {
      await Promise.all(
        listOrigins().map(async (origin) => {
          const blocks = await opened.getBlocks(origin.compareId, origin.fileId, page)
          if (opened !== viewer.opened.value || !isWanted(page, purpose)) return
          for (const block of blocks) drawBlock(block, page, purpose, origin)
        }),
      )
      showPicks()
    } catch (failure) {
      inspectedPages.delete(page)
      if (!hasReportedFailure) showFailure(failure)
      hasReportedFailure = true
    } finally {
      requestsUnderWay.value--
    }
  }

  function drawBlock(block: PredictionBlock, page: number, purpose: Purpose, origin: BlockOrigin) {
    const name = block.type.toLowerCase()
    if (!BLOCK_TYPES.includes(name)) return
    // one id at every drawing, so that a page has each block once and a pick finds its own again.
    const id = ['block', purpose, origin.compareId, origin.fileId, page, block.index].join('-')
    const type = purpose === 'pick' ? name + PICK_SUFFIX : name
    const table = kindOf(name) === 'Table' && {
      grid: block.grid ?? { rows: [], columns: [] },
      merged: block.merged ?? [],
    }
    const marked = { id, type, pageNumber: page + 1, outline: block.outline, ...table }
    const [mark] = viewer.opened.value?.marks.addAnnotation([marked]) ?? []
    if (purpose === 'pick') pickable.set(id, block)
    else if (mark) appendBlockLabel(mark.container, block, origin)
  }

  function showPredictResult(page: number) {
    hasReportedFailure = false
    inspectedPages.add(page)
    draw(page, 'inspect')
  }

  function clearPredictResult() {
    hasReportedFailure = false
    inspectedPages.clear()
    const app = viewer.opened.value?.app
    for (const name of BLOCK_TYPES) {
      app?.removeAnnotationByType(name)
      if (!result.enableSelectPredictBlock) app?.removeAnnotationByType(name + PICK_SUFFIX)
    }
  }

  /** A document has one pick at most: another block takes it over, the same one gives it up. */
  function checkPredictAnnotation(annotationId: string) {
    const block = pickable.get(annotationId)
    if (!block) return
    const picks = result.predictBlockSelected.filter((pick) => pick.fileId !== fileId())
    if (!result.predictBlockSelected.some((pick) => pick.annotationId === annotationId)) {
      const { index, outline, page, type } = block
      picks.push({
        fileId: fileId(),
        annotationId,
        index,
        outline,
        pageNumber: page + 1,
        type: kindOf(type.toLowerCase()),
      })
    }
    store.dispatch('pdfDiffResultModule/setPredictBlockSelected', picks)
  }

  function showPicks() {
    const app = viewer.opened.value?.app
    for (const id of pickable.keys()) {
      const mark = app?.getAnnotationById(id)
      const isPicked = result.predictBlockSelected.some(({ annotationId }) => annotationId === id)
      mark?.container.classList.toggle('selected', isPicked)
      mark?.controlBar?.wrapper.querySelector('.annotation-control-bar')?.classList.toggle('selected', isPicked)
    }
  }

  return { inspectedPages, requestsUnderWay, showPredictResult, clearPredictResult }
}
