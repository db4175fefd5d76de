import { recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { Rect } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'

const RECT: Rect = [50, 60, 150, 100]
const PAGE = { size: [450, 300] } as const

const texts = (selector: string) => Array.from(document.querySelectorAll(selector), (node) => node.textContent)
const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect() ?? new DOMRect()
const isOpen = () => document.querySelector('.popupAnnotation')?.checkVisibility()

async function send(editor: string, text: string) {
  await page.getByRole('textbox', { name: editor, exact: true }).fill(text)
  await userEvent.keyboard('{Control>}{Enter}{/Control}')
}

/** The current user is 李四, with the id "me", who signs in once the thread is there. */
async function setUp(thread: AnnotationData[], pageCount = 1) {
  const app = await openViewer({ pages: Array(pageCount).fill(PAGE) }, { defaultScaleValue: 75 })
  app.setUserService({ getUserInfo: async (id) => ({ avatar: `data:image/png,${id}` }) })
  const [parent] = app.insertAnnotation(thread)
  app.setUserService({ currentUser: { author: '李四', authorID: 'me' } })
  if (parent) parent.focus = true
  const stored = () => app.annotationManager.filter().map(({ data }) => data)
  return { app, stored }
}

test.each(['Square', 'Text'] as const)(
  "an answer to another's %s is a reply, which alone can be changed",
  async (kind) => {
    const thread = threadOf(recordOf(kind, RECT, { authorID: 'other' }), '', '请补充')
    const { stored } = await setUp(thread)
    await send('批注', '已补充')

    const [parent, , theirs, mine] = stored()
    expect(parent).toMatchObject({ replyIds: [theirs.id, mine.id], modificationDate: thread[0].modificationDate })
    expect(mine).toMatchObject({
      rect: [50, 60, 70, 80],
      inReplyTo: parent.id,
      authorID: 'me',
      titleObj: { str: '李四' },
    })
    expect(texts('.annot-count, .popupContent')).toEqual(['共 3 条批注', '', '请补充', '已补充'])
    expect(texts('.popupDate')[0]).toBe('2024-03-05 09:07')
    expect(texts('.reply:has(.popupModifier) .popupContent')).toEqual(['已补充'])
    expect(document.querySelectorAll('.annotationLayer > .widget')).toHaveLength(1)
    await expect
      .poll(() => Array.from(document.querySelectorAll('.author-avatar'), (image) => image.getAttribute('src')))
      .toEqual(['other', 'other', 'me'].map((id) => `data:image/png,${id}`))
  },
)

test('an edit survives changes to other replies, and touches the stored record only when it is sent', async () => {
  const thread = threadOf(recordOf('Square', RECT), '原文', '甲', '乙')
  const { app, stored } = await setUp(thread)
  const [comment, , first, second] = thread
  await page.getByRole('button', { name: '编辑' }).nth(2).click()
  await page.getByRole('textbox').fill('乙方')
  app.removeAnnotationById(first.id)
  await page.getByRole('button', { name: '发送' }).click()

  await page.getByRole('button', { name: '编辑' }).first().click()
  await page.getByRole('textbox').fill('不要')
  await page.getByRole('button', { name: '取消' }).click()
  expect(texts('.popupContent')).toEqual(['原文', '乙方'])
  expect(stored()).toMatchObject([comment, {}, { id: second.id, contentsObj: { str: '乙方' } }])
  expect(second.contentsObj?.str).toBe('乙')
})

test('when the reply being edited is removed from elsewhere, the thread can still be answered', async () => {
  const thread = threadOf(recordOf('Square', RECT), '原文', '甲')
  const { app } = await setUp(thread)
  await page.getByRole('button', { name: '编辑' }).last().click()
  app.removeAnnotationById(thread[2].id)
  await send('追加批注', '乙')
  expect(texts('.popupContent')).toEqual(['原文', '乙'])
})

test('the popup closes with its cancel button and goes with its annotation', async () => {
  const thread = threadOf(recordOf('Square', RECT), '原文', '甲')
  const { app, stored } = await setUp(thread)
  await page.getByRole('button', { name: '取消' }).click()
  expect([isOpen(), app.getFocusAnnotation()]).toEqual([false, []])
  app.removeAnnotationById(thread[0].id)
  expect([stored(), document.querySelector('.popup-annotation')]).toEqual([[], null])
})

test('a thread stored before its page was drawn has its popup, also after the page was dropped', async () => {
  const thread = threadOf(recordOf('Square', RECT, { pageNumber: 30 }), '原文', '甲')
  const { app } = await setUp(thread, 30)
  async function expectThread() {
    app.scrollToAnnotation(30, thread[0].id)
    await expect.poll(isOpen).toBe(true)
    expect(texts('.popupContent')).toEqual(['原文', '甲'])
  }
  await expectThread()
  for (let pageNumber = 1; app.getPageLayer(30); pageNumber++) await showPage(app, pageNumber)
  await expectThread()
})

test('a mark over two pages is answered on the second, whether the first has been drawn or not', async () => {
  const thread = threadOf(recordOf('Square', RECT, { pageNumber: 20 }), '原文')
  const part = recordOf('Square', RECT, { pageNumber: 21, popupId: thread[1].id })
  const { app, stored } = await setUp([...thread, part], 40)
  async function openBesidePart() {
    app.UIManager.cancelFocusAnnots()
    await showPage(app, 21)
    app.scrollToAnnotation(21, part.id)
    await expect.poll(isOpen).toBe(true)
    expect(boxOf('.popupAnnotation').top).toBeCloseTo(boxOf(`[data-id="${part.id}"]`).top, 0)
  }
  await openBesidePart()
  await send('追加批注', '同意')
  expect(texts('.popupContent')).toEqual(['原文', '同意'])
  expect(stored().at(-1)).toMatchObject({ pageNumber: 20, inReplyTo: thread[0].id })

  for (let pageNumber = 1; app.getPageLayer(21); pageNumber++) await showPage(app, pageNumber)
  expect(app.getPageLayer(20)).toBeUndefined()
  await openBesidePart()
  const { top } = boxOf('.popupAnnotation')
  await page.getByRole('textbox').click()
  expect([boxOf('.popupAnnotation').top, texts('.popupContent')]).toEqual([top, ['原文', '同意']])

  await showPage(app, 20)
  expect(app.getAnnotationById(thread[0].id)?.focus).toBe(false)
  await openBesidePart()
  await send('追加批注', '已改')
  expect(texts('.popupContent')).toEqual(['原文', '同意', '已改'])
})

test('the popup stands beside the part that was focused, on whichever page, and within the viewer', async () => {
  const thread = threadOf(recordOf('Square', RECT), '原文')
  const part = recordOf('Square', [300, 20, 440, 40], { pageNumber: 2, popupId: thread[1].id })
  const { app } = await setUp(thread, 2)
  await showPage(app, 2)
  const [element] = app.insertAnnotation([part])
  for (const focused of app.getFocusAnnotation()) focused.focus = false
  if (element) element.focus = true

  const mark = boxOf(`[data-id="${part.id}"]`)
  expect(boxOf('.popupAnnotation').top).toBeCloseTo(mark.top, 0)
  expect(boxOf('.popupAnnotation').left).toBeGreaterThan(mark.right)
  app.appContainer.style.width = '500px'
  expect(boxOf('.popupAnnotation').right).toBeLessThanOrEqual(500)
  expect(boxOf('.popupAnnotation').top).toBeGreaterThan(mark.bottom)

  app.UIManager.cancelFocusAnnots()
  const first = app.getAnnotationById(thread[0].id)
  if (first) first.focus = true
  expect(boxOf('.popupAnnotation').top).toBeCloseTo(boxOf(`[data-id="${thread[0].id}"]`).top, 0)
})
