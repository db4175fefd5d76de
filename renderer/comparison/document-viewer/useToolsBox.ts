import { AnnotationType } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '@viewer/index'
import { onScopeDispose, shallowRef, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { showFailure } from '@/session/errors/showFailure'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareId, Rect } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { copyText } from '../copyText'
import { bindTo } from '../selection/bindTo'
import { type AnnotationOperationEntry, registerAnnotationTypes, TOOLS_BOX } from './annotationTypes'
import type { Mark } from './PageAnnotation'
import { textUnderBoxes } from './textUnderBoxes'
import type { ComparedDocument, OpenDocument } from './useComparedDocument'

/** A press that has moved further than this many CSS pixels was a drag, though it ends in a click too. */
const CLICK_TOLERANCE = 3

export interface ToolsBoxBlock {
  id: string
  /** In points. */
  outline: Rect
  /** Counted from 0. */
  page: number
  /** Has got its comment, and goes as soon as nobody writes another one on it. */
  isDone?: boolean
}

/** The box for which a comment is being written. */
export interface CommentDraft {
  box: ToolsBoxBlock
  /** Where its card goes. It moves on to the box's new buttons when the page is drawn again. */
  host: HTMLElement
}

interface ToolsBoxInputs {
  compareId: CompareId
  fileId: number
  enableTextTools: boolean
  enableCreateComment?: boolean
}

const encloses = (outer: Rect, inner: Rect) =>
  outer[0] <= inner[0] && outer[1] <= inner[1] && outer[2] >= inner[2] && outer[3] >= inner[3]

/** The boxes that the user drags over a page, to copy the text under them or to comment on it. */
export function useToolsBox(viewer: ComparedDocument, inputs: Readonly<ToolsBoxInputs>) {
  const draft = shallowRef<CommentDraft>()
  let toolsBoxBlocks: ToolsBoxBlock[] = []
  let isCopying = false

  const findMark = ({ id }: ToolsBoxBlock) => viewer.opened.value?.app.getAnnotationById(id)
  const findButtons = (box: ToolsBoxBlock) =>
    findMark(box)?.controlBar?.wrapper.querySelector('.annotation-control-bar')

  watch(viewer.opened, initToolsBoxAnnotation, { flush: 'sync' })
  viewer.useOverlay({ onPageRendered: placeCard })
  onScopeDispose(EventBus.on('reset-document-viewer-tools-box', resetToolsBoxBlocks))

  bindTo(
    () => viewer.opened.value?.app.appConfig.mainContainer,
    (on) => {
      let press = { clientX: 0, clientY: 0 }
      let closesThread = false
      on('pointerdown', (event) => {
        press = event
        // That is all such a click does: a comment may be half written, and the thread was only looked at meanwhile.
        closesThread = store.state.pdfDiffResultModule.showCommentInfo.data !== undefined
      })
      on('click', ({ target, clientX, clientY }) => {
        const isOnPaper = target instanceof Element && !target.closest('.control-bar-wrapper, .tools-box')
        const isDrag = Math.hypot(clientX - press.clientX, clientY - press.clientY) > CLICK_TOLERANCE
        if (isOnPaper && !isDrag && !closesThread) hideToolbar()
      })
    },
  )

  function initToolsBoxAnnotation(opened?: OpenDocument) {
    resetToolsBoxBlocks()
    // The text and the comments come with the user's session, which neither the demo nor a share's visitor has.
    const hasSession = !store.state.isDemo && !store.state.shareModule.shareKey
    const isOfUse = featurePerimeter.enableCopyPdfText() || featurePerimeter.enableCommentFile()
    if (!opened || !hasSession || !inputs.enableTextTools || !isOfUse) return

    const { app, signal } = opened
    registerToolsBox(app)
    app.changeAnnotationType(TOOLS_BOX)
    const { on } = app.annotationManager
    on('annot-created', (mark) => mark.customType === TOOLS_BOX && addBox(opened, mark), { signal })
    on('annot-mouseenter', ({ annotation }) => annotation.customType === TOOLS_BOX && annotation.controlBar?.show(), {
      signal,
    })
  }

  function registerToolsBox(app: PdfViewerApp) {
    const button = (name: string, title: string, run: (id: string) => unknown): AnnotationOperationEntry => ({
      title,
      iconClassList: ['operation-icon', name],
      floatType: 'bottom',
      handler: ({ annotation }) => run(annotation.id),
    })
    const operation = [
      button('copy', t('复制'), copy),
      button('delete', '撤销当前区域', removeBox),
      button('reset', '撤销所有区域', resetToolsBoxBlocks),
      ...(inputs.enableCreateComment ? [button('comment', t('添加批注'), toggleComment)] : []),
    ]
    const type = { type: AnnotationType.Square, customType: TOOLS_BOX, classNames: ['tools-box'] }
    registerAnnotationTypes(app, [{ ...type, operation, isAlwaysShowControlBar: false }])
  }

  function addBox({ getBlocks }: OpenDocument, mark: Mark) {
    mark.focus = true
    const box = { id: mark.id, outline: mark.toJSON().rect, page: mark.pageNumber - 1 }
    removeBoxes(({ page, outline }) => page === box.page && encloses(box.outline, outline))
    toolsBoxBlocks.push(box)
    // Once the release has been dealt with: a page that moved under the pointer would get a stray click.
    setTimeout(() => findButtons(box)?.scrollIntoView({ block: 'nearest' }), 100)
    // Only so that the text is there when it is wanted. A copy asks again, and reports the failure.
    getBlocks(inputs.compareId, inputs.fileId, box.page).catch(() => {})
  }

  function removeBoxes(isRemoved: (box: ToolsBoxBlock) => boolean) {
    for (const { id } of toolsBoxBlocks.filter(isRemoved)) viewer.opened.value?.app.removeAnnotationById(id)
    toolsBoxBlocks = toolsBoxBlocks.filter((box) => !isRemoved(box))
    if (draft.value && isRemoved(draft.value.box)) closeComment()
  }

  function removeBox(id: string) {
    removeBoxes((box) => box.id === id)
  }

  /** Called when its comment is stored, which may be long after the card was closed. */
  function endBox(box: ToolsBoxBlock) {
    box.isDone = true
    if (draft.value?.box !== box) removeBox(box.id)
  }

  function resetToolsBoxBlocks() {
    removeBoxes(() => true)
  }

  function hideToolbar() {
    for (const box of toolsBoxBlocks) findMark(box)?.controlBar?.hide()
    closeComment()
  }

  function setCopying(isOn: boolean) {
    isCopying = isOn
    for (const box of toolsBoxBlocks) findButtons(box)?.querySelector('.copy')?.classList.toggle('is-loading', isOn)
  }

  async function copy() {
    const getBlocks = viewer.opened.value?.getBlocks
    if (isCopying || !getBlocks) return
    setCopying(true)
    try {
      const readBox = async ({ outline, page }: ToolsBoxBlock) => ({
        outline,
        blocks: await getBlocks(inputs.compareId, inputs.fileId, page),
      })
      const text = textUnderBoxes(await Promise.all(toolsBoxBlocks.map(readBox)))
      if (text) copyText(text)
      else notification.warning(t('所选区域内没有可复制的文字'))
    } catch (failure) {
      showFailure(failure)
    } finally {
      setCopying(false)
    }
  }

  function toggleComment() {
    if (toolsBoxBlocks.length > 1) return notification.warning(t('当前存在多个画框，无法添加批注'))
    if (draft.value) return closeComment()
    const host = Object.assign(document.createElement('div'), { className: 'tools-box-card' })
    draft.value = { box: toolsBoxBlocks[0], host }
    placeCard()
  }

  function placeCard() {
    if (!draft.value) return
    const { box, host } = draft.value
    const buttons = findButtons(box)
    if (buttons && host.parentNode !== buttons) buttons.append(host)
    findMark(box)?.controlBar?.show()
  }

  function closeComment() {
    const box = draft.value?.box
    draft.value?.host.remove()
    draft.value = undefined
    if (box?.isDone) removeBox(box.id)
  }

  return { draft, closeComment, endBox }
}
