/*
 * Runs the tool menu inside viewers in a real browser and checks how clicks change the chosen tool
 * and where the open menu lies. The first test clicks in one viewer while a second stands by, so a
 * choice that leaked across would show. The other two open the menu with `setOpen`, bring up a
 * comment's popup or card, and compare screen edges.
 */
import { recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { centerOf, mouse } from '@tests/fixtures/mouse'
import { addViewer, openViewer } from '@tests/fixtures/openViewer'
import { PopupListExtension } from '@viewer/extensions/PopupListExtension'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'

test('the menu chooses its own viewer’s tool, and a second click puts the tool down', () => {
  const [other, app] = [addViewer({ showAnnotationMenu: true }), addViewer({ showAnnotationMenu: true })]
  const click = (selector: string) => mouse('click', centerOf(app.appContainer.querySelector(selector)))
  // Gives one string per viewer, the clicked one first: its current tool and its number of
  // highlighted entries, so 'Square,1' means one entry is lit.
  const state = () =>
    [app, other].map((each) =>
      [each.currentAnnotType, each.appContainer.querySelectorAll('.widget-icon-selected').length].join(),
    )

  click('.marker-icon')
  click('[title="画笔"]')
  click('[title="矩形"]')
  // The throw comes before the selection is assigned, so the rectangle chosen above must still be
  // selected afterwards.
  expect(() => app.widgetMenu?.handleUpdate('Highlight')).toThrow('不被支持的控件类型 Highlight')
  expect(state()).toEqual(['Square,1', 'SelectText,0'])
  click('[title="矩形"]')
  expect(state()).toEqual(['SelectText,0', 'SelectText,0'])
  click('.marker-icon')
  expect(app.appContainer.querySelector('[title="矩形"]')?.checkVisibility()).toBe(false)
})

test.each([
  { name: 'fits', zoom: 'page-width' },
  { name: 'is wider than', zoom: 300 },
])('the open menu covers no popup at the right edge of a page that $name the viewer', async ({ zoom }) => {
  const app = await openViewer(undefined, { showAnnotationMenu: true, defaultScaleValue: zoom })
  const [mark] = app.insertAnnotation(threadOf(recordOf('Square', [390, 20, 440, 60]), '请核对'))
  if (mark) mark.focus = true
  app.widgetMenu?.setOpen(true)
  const [popup, tools] = await Promise.all(
    ['.popupAnnotation', '.mark-opened > ul'].map((selector) =>
      vi.waitUntil(() => app.appContainer.querySelector(selector)),
    ),
  )
  // `scrollWidth` lies beyond the largest possible offset, and the browser clamps it, so this
  // reaches the right end at either zoom.
  app.appConfig.mainContainer.scrollTo({ left: app.appConfig.mainContainer.scrollWidth })
  expect(popup.checkVisibility()).toBe(true)
  expect(popup.getBoundingClientRect().right).toBeLessThan(tools.getBoundingClientRect().left)
})

test.each(['before', 'after'])(
  'opened %s a comment, the menu leaves the buttons of its card in the list free',
  async (order) => {
    const extensions = [new PopupListExtension()]
    const app = await openViewer(undefined, { showAnnotationMenu: true, defaultScaleValue: 'page-width', extensions })
    if (order === 'before') app.widgetMenu?.setOpen(true)
    const thread = threadOf(recordOf('Square', [50, 200, 150, 260]), '请核对')
    app.insertAnnotation(thread)
    await expect.element(page.getByText('请核对')).toBeVisible()
    app.scrollToAnnotation(1, thread[0].id)
    await expect.element(page.getByRole('textbox')).toHaveFocus()
    if (order === 'after') app.widgetMenu?.setOpen(true)
    // A missing element gives NaN, and a comparison with NaN is false, so the poll goes on until
    // both elements exist.
    const edgeOf = (selector: string, side: 'left' | 'right') =>
      app.appContainer.querySelector(selector)?.getBoundingClientRect()[side] ?? Number.NaN
    await expect.poll(() => edgeOf('.focus .send', 'right')).toBeLessThan(edgeOf('.mark-opened > ul', 'left'))
  },
)
