import { centerOf, mouse } from '@tests/fixtures/mouse'
import { addViewer } from '@tests/fixtures/openViewer'
import { expect, test } from 'vitest'

test('the menu chooses its own viewer’s tool, and a second click puts the tool down', () => {
  const [other, app] = [addViewer({ showAnnotationMenu: true }), addViewer({ showAnnotationMenu: true })]
  const click = (selector: string) => mouse('click', centerOf(app.appContainer.querySelector(selector)))
  const state = () =>
    [app, other].map((each) =>
      [each.currentAnnotType, each.appContainer.querySelectorAll('.widget-icon-selected').length].join(),
    )

  click('.marker-icon')
  click('[title="画笔"]')
  click('[title="矩形"]')
  expect(() => app.widgetMenu?.handleUpdate('Highlight')).toThrow('不被支持的控件类型 Highlight')
  expect(state()).toEqual(['Square,1', 'SelectText,0'])
  click('[title="矩形"]')
  expect(state()).toEqual(['SelectText,0', 'SelectText,0'])
  click('.marker-icon')
  expect(app.appContainer.querySelector('[title="矩形"]')?.checkVisibility()).toBe(false)
})
