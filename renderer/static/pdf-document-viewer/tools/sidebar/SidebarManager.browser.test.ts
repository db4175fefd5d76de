/*
 * Follows two sidebar tabs from their creation to the closing of the document. It reads what is
 * displayed as well as what the manager reports, so the two cannot drift apart unnoticed.
 */
import { openViewer } from '@tests/fixtures/openViewer'
import { expect, test } from 'vitest'

test('the sidebar shows the active tab’s list alone, through a change of spreads, until the document is closed', async () => {
  const app = await openViewer({ pages: ['one', 'two'] })
  const { sidebarManager: sidebar, appContainer } = app
  const props = { container: app.appConfig.mainContainer, getCurrentPageNumber: () => app.page }
  const addTab = (key: string, typeLabel: string) => sidebar.addTab({ key, label: key, props: { ...props, typeLabel } })
  // One value per tab: false when hidden, otherwise the text of its total.
  const shown = () =>
    Array.from(
      appContainer.querySelectorAll('.tab-content'),
      (tab) => tab.checkVisibility() && tab.querySelector('.total')?.textContent,
    )

  addTab('comments', '批注')
  addTab('edits', '修改')
  expect([shown(), sidebar.getActiveTabKey(), sidebar.activeComponentIns]).toEqual([[false, false], null, null])
  const list = sidebar.getComponentIns('edits')
  sidebar.setActiveTabKey('edits')
  // The same key with a new word: the total must change to it while the list stays the same
  // instance.
  addTab('edits', '编辑')
  app.eventBus.dispatch('switchspreadmode', { mode: 1 })
  await expect.poll(shown).toEqual([false, '共 0 个编辑'])
  expect(list && sidebar.activeComponentIns === list).toBe(true)

  sidebar.visible = false
  expect(shown()).toEqual([false, false])
  await expect.poll(() => appContainer.querySelectorAll('.hide-list').length).toBe(1)
  await app.close()
  // Closing leaves no tabs, yet the sidebar reports itself visible again although it was hidden
  // before.
  expect([shown(), sidebar.getComponentIns('edits'), sidebar.visible]).toEqual([[], undefined, true])
})
