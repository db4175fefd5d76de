import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { Point } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '@viewer/index'
import { without } from 'lodash-es'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makeCommentedPdf } from './fixtures/commentedPdf'
import { boxOf, mouseOn, prepareHostPages } from './harness/hostPage'

const { openHostPage } = await prepareHostPages()

const pdf = await makeCommentedPdf(12, [
  { page: 1, top: 100, text: 'first of the file' },
  { page: 1, top: 160, text: 'second of the file' },
  { page: 12, top: 100, text: 'far in the file' },
])

/** A viewer with a collaboration. Its changes wait in `outbox` until a test delivers them. */
async function addPeer(page: Page, id: string, { withList = false } = {}) {
  const handle = await page.evaluateHandle(
    async ({ id, withList }) => {
      const outbox: Uint8Array[] = []
      const collab = new host.CollabService({ onUpdate: (changes) => outbox.push(...changes) })
      const extensions = withList ? [collab, new host.PopupListExtension()] : [collab]
      return { outbox, collab, app: await host.openInColumn(id, { extensions }) }
    },
    { id, withList },
  )
  const mouse = mouseOn(page, id)
  const view = page.locator(`#${id}`)
  const frames = mouse.layer.locator('.square-widget.annotation')
  await frames.nth(1).waitFor()

  async function write(text: string) {
    await view.locator('.popupTextarea:visible').fill(text)
    await page.keyboard.press('Control+Enter')
  }
  async function draw(from: Point, comment: string) {
    const count = await frames.count()
    await handle.evaluate(({ app }) => app.changeAnnotationType('Square'))
    await mouse.drag(from, [from[0] + 60, from[1] + 30])
    await frames.nth(count).waitFor()
    await handle.evaluate(({ app }) => app.changeAnnotationType('Null'))
    await reply([from[0] + 20, from[1] + 15], comment)
  }
  const blur = () => handle.evaluate(({ app }) => app.UIManager.cancelFocusAnnots())
  const button = (title: string) => view.locator(`.control-bar-wrapper.show [title="${title}"]`)
  async function reply(at: Point, text: string) {
    await mouse.click(at)
    await write(text)
    await blur()
  }
  async function correct(at: Point, text: string) {
    await mouse.click(at)
    await view.locator('.popupAnnotation:visible').getByLabel('编辑').first().click()
    await view.locator('textarea:focus').fill(text)
    await page.keyboard.press('Control+Enter')
    await blur()
  }
  async function remove(at: Point) {
    await mouse.click(at)
    await button('删除').click()
  }
  async function moveDown(at: Point, by: number) {
    await mouse.click(at)
    const { x, y } = await boxOf(button('移动'))
    await page.mouse.move(x + 10, y + 10)
    await page.mouse.down()
    await page.mouse.move(x + 10, y + 10 + by, { steps: 3 })
    await page.mouse.up()
    await blur()
  }
  /** Each frame of the first page as it is shown: its top, then its thread. */
  const shown = () =>
    frames.evaluateAll((all) =>
      all
        .map((frame) => {
          const card = frame.closest('.pdf-document-viewer')?.querySelector(`[data-parent="${frame.dataset.id}"]`)
          const thread = Array.from(card?.querySelectorAll('.popupContent') ?? [], (entry) => entry.textContent)
          return [Math.round(Number.parseFloat(frame.style.top)), ...thread].join(' | ')
        })
        .sort(),
    )
  return { handle, view, write, draw, reply, correct, remove, moveDown, shown }
}

type Peer = Awaited<ReturnType<typeof addPeer>>

const join = (peer: Peer, source: Peer) =>
  peer.handle.evaluate(
    ({ collab }, other) => collab.initState({ doc: host.save(other.collab.collabState) }),
    source.handle,
  )

/** One by one, the last first, and all of them twice. */
const deliver = (from: Peer, to: Peer) =>
  to.handle.evaluate(({ collab }, { outbox }) => {
    for (const change of [...outbox.toReversed(), ...outbox]) collab.onReceiveRemoteChanges([change])
  }, from.handle)

async function openPair(ofFirst = { withList: false }) {
  const page = await openHostPage({ '/a.pdf': pdf })
  await page.setViewportSize({ width: 2100, height: 800 })
  const [a, b] = [await addPeer(page, 'a', ofFirst), await addPeer(page, 'b')]
  await join(a, a)
  await join(b, a)
  async function expectBoth(expected: string[]) {
    await deliver(a, b)
    await deliver(b, a)
    for (const peer of [a, b]) await expect.poll(peer.shown).toEqual(expected)
  }
  return { page, a, b, expectBoth }
}

test('what either peer draws, writes, moves and deletes shows at the other', async () => {
  const { a, b, expectBoth } = await openPair()
  await a.draw([60, 300], 'price?')
  await expectBoth(['100 | first of the file', '160 | second of the file', '300 | price?'])

  await b.reply([80, 315], 'agreed')
  await b.reply([80, 115], 'noted')
  await b.moveDown([80, 175], 40)
  await expectBoth(['100 | first of the file | noted', '200 | second of the file', '300 | price? | agreed'])

  await a.remove([80, 115])
  await b.remove([80, 315])
  await expectBoth(['200 | second of the file'])
  const records = (peer: Peer) => peer.handle.evaluate(({ app }) => app.annotationManager.getByPage(1).length)
  expect([await records(a), await records(b)]).toEqual([2, 2])
})

test('changes made at the same time on a fresh page all survive, also for a peer who joins later', async () => {
  const { page, a, b, expectBoth } = await openPair()
  await a.draw([60, 300], 'from a')
  await b.draw([60, 400], 'from b')
  await expectBoth(['100 | first of the file', '160 | second of the file', '300 | from a', '400 | from b'])

  await a.reply([80, 315], 'one')
  // With a change more behind it, the later answer's record of the comment wins.
  await b.reply([80, 415], 'keep this')
  await b.reply([80, 315], 'two')
  await a.remove([80, 415])
  await a.remove([80, 115])
  const all = ['160 | second of the file', '300 | from a | one | two', '400 | from b | keep this']
  await expectBoth(all)

  const c = await addPeer(page, 'c', { withList: true })
  await join(c, b)
  await expect.poll(c.shown).toEqual(all)
})

test('a comment that one peer corrects while the others answer it keeps the correction, whichever change wins', async () => {
  const { page, a, b, expectBoth } = await openPair()
  const c = await addPeer(page, 'c')
  await a.draw([60, 300], 'price?')
  await expectBoth(['100 | first of the file', '160 | second of the file', '300 | price?'])
  await join(c, a)
  const thread = ['price?']
  for (const [author, ...others] of [
    [a, b, c],
    [b, c, a],
    [c, a, b],
  ]) {
    thread[0] += '!'
    await author.correct([80, 315], thread[0])
    for (const other of others) {
      await other.reply([80, 315], `answer ${thread.length}`)
      thread.push(`answer ${thread.length}`)
    }
    for (const from of [...others, author]) for (const to of without([a, b, c], from)) await deliver(from, to)
    for (const peer of [a, b, c]) await expect.poll(peer.shown).toContain(['300', ...thread].join(' | '))
  }
})

test("each peer's deletion of the file's annotations holds, whichever page list wins; none removes a host's mark", async () => {
  const { a, b, expectBoth } = await openPair()
  for (const { handle } of [a, b]) {
    await handle.evaluate(({ app }) => {
      app.insertAnnotation([host.recordOf('Square', [60, 500, 160, 530], { markId: 'own' })])
    })
  }
  await a.draw([60, 300], 'from a')
  await b.draw([60, 400], 'from b')
  await a.remove([80, 115])
  await b.remove([80, 175])
  // In their order, so that each deletion arrives after the lists have met.
  for (const [from, to] of [
    [a, b],
    [b, a],
  ]) {
    await to.handle.evaluate(({ collab }, { outbox }) => {
      for (const change of outbox) collab.onReceiveRemoteChanges([change])
    }, from.handle)
  }
  await expectBoth(['300 | from a', '400 | from b', '500'])
})

test('a peer keeps what it did before it joined, and bytes that are no change harm nothing', async () => {
  const page = await openHostPage({ '/a.pdf': pdf })
  const [a, b] = [await addPeer(page, 'a'), await addPeer(page, 'b')]
  await join(a, a)
  await a.draw([60, 300], 'from a')
  await b.draw([60, 400], 'early')
  await b.handle.evaluate(({ outbox }) => void outbox.splice(0))
  await join(b, a)
  await b.draw([60, 500], 'late')

  const receiveRubbish = a.handle.evaluate(({ collab }, { outbox }) => {
    collab.onReceiveRemoteChanges([outbox[0], outbox[1].slice(0, 40), new Uint8Array([1, 2, 3])])
  }, b.handle)
  await expect(receiveRubbish).rejects.toThrow()
  expect(await a.shown()).toHaveLength(3)

  await deliver(b, a)
  const all = ['100 | first of the file', '160 | second of the file', '300 | from a', '400 | early', '500 | late']
  for (const peer of [a, b]) await expect.poll(peer.shown).toEqual(all)
})

test("on a page that a peer has not drawn the file's own marks stay until they are deleted, and the next PDF starts anew", async () => {
  const { page, a, b } = await openPair()
  await a.handle.evaluate(({ app }) =>
    app.updateAnnotations([host.recordOf('Square', [60, 300, 160, 330], { pageNumber: 12 })]),
  )
  await deliver(a, b)
  await b.handle.evaluate(({ app }) => app.toolbarControl.goPageByNumber(12))
  const farMarks = mouseOn(page, 'b', 12).layer.locator('.square-widget')
  await expect.poll(() => farMarks.count()).toBe(2)

  // as a host does that has a list of its own
  const id = await b.handle.evaluate(({ app }) => {
    const isOfFile = ({ data }: { data: AnnotationData }) => data.contentsObj?.str === 'far in the file'
    return app.annotationManager.filter(isOfFile)[0].data.id
  })
  await a.handle.evaluate(({ app }, id) => {
    app.removeAnnotationById(id)
    app.toolbarControl.goPageByNumber(12)
  }, id)
  await expect.poll(() => deliver(a, b).then(() => farMarks.count())).toBe(1)

  await b.handle.evaluate(({ app }) => app.removeAllAnnotation())
  const actor = await b.handle.evaluate(({ collab }) => collab.actorId)
  await b.handle.evaluate(({ app }) => app.open('/a.pdf'))
  await expect.poll(b.shown).toHaveLength(2)
  expect(await b.handle.evaluate(({ collab }) => collab.cloneState())).toEqual({})
  expect(await b.handle.evaluate(({ collab }) => collab.actorId)).not.toBe(actor)
})

test("a change made before a page's own annotations have arrived deletes none of them", async () => {
  const page = await openHostPage({ '/a.pdf': pdf })
  await page.evaluate(async () => {
    const hasty = {
      name: 'hasty',
      onAppCreated(app: PdfViewerApp) {
        const draw = () => app.updateAnnotations([host.recordOf('Square', [60, 300, 160, 330])])
        app.addEventListener('pagerendered', () => setTimeout(draw), { once: true })
      },
    }
    await host.openInColumn('a', { extensions: [new host.CollabService(), hasty] })
  })
  await expect.poll(() => page.locator('#a .square-widget.annotation').count()).toBe(3)
})

test('a viewer joins for its next PDF as soon as that has been opened', async () => {
  const { a, b, expectBoth } = await openPair()
  await a.remove([80, 115])
  await a.draw([60, 300], 'before')
  await b.handle.evaluate(async ({ app, collab }, other) => {
    await app.open('/a.pdf')
    collab.initState({ doc: host.save(other.collab.collabState) })
  }, a.handle)
  await expect.poll(b.shown).toEqual(['160 | second of the file', '300 | before'])
  await b.draw([60, 400], 'after')
  await expectBoth(['160 | second of the file', '300 | before', '400 | after'])
})

test('a mark over two pages is discussed on the second, though neither peer has seen the first', async () => {
  const { page, a, b } = await openPair({ withList: true })
  await a.handle.evaluate(({ app }) => {
    const first = host.recordOf('Square', [60, 500, 160, 590], { pageNumber: 6 })
    const [start, popup] = host.threadOf(first, 'please check')
    const rest = host.recordOf('Square', [60, 20, 160, 60], { pageNumber: 7, popupId: popup.id })
    app.updateAnnotations([start, rest, popup])
  })
  await deliver(a, b)
  for (const { peer, other, id, text } of [
    { peer: a, other: b, id: 'a', text: 'done' },
    { peer: b, other: a, id: 'b', text: 'thanks' },
  ]) {
    await peer.handle.evaluate(({ app }) => app.toolbarControl.goPageByNumber(7))
    await mouseOn(page, id, 7).click([80, 40])
    await peer.write(text)
    await deliver(peer, other)
  }
  for (const { handle, view } of [a, b]) {
    const thread = view.locator('.popupAnnotation', { hasText: 'please check' })
    await expect
      .poll(() => thread.locator('.popupContent').allTextContents())
      .toEqual(['please check', 'done', 'thanks'])
    expect(await handle.evaluate(({ app }) => app.getPageLayer(6))).toBeUndefined()
  }
})

test("a colleague's change to a mark that is long out of sight outlives the renaming of its author", async () => {
  const { page, a, b, expectBoth } = await openPair()
  await a.handle.evaluate(({ app }) => app.setUserService({ currentUser: { author: 'Mei', authorID: 'mei' } }))
  await a.draw([60, 300], 'price?')
  await expectBoth(['100 | first of the file', '160 | second of the file', '300 | price?'])
  for (let pageNumber = 2; pageNumber <= 12; pageNumber++) {
    await b.handle.evaluate(({ app }, pageNumber) => app.toolbarControl.goPageByNumber(pageNumber), pageNumber)
    await mouseOn(page, 'b', pageNumber).layer.locator('.annotation-bg').waitFor()
  }
  expect(await b.handle.evaluate(({ app }) => app.getPageLayer(1))).toBeUndefined()

  await a.moveDown([80, 315], 40)
  await deliver(a, b)
  await b.handle.evaluate(({ app }) => {
    app.changeAnnotationProps('mei', { author: 'Mei Lin' })
    app.toolbarControl.goPageByNumber(1)
  })
  await expectBoth(['100 | first of the file', '160 | second of the file', '340 | price?'])
})

test("a new note opens for its author, and a colleague's comment on it does not open it again", async () => {
  const page = await openHostPage({ '/a.pdf': pdf })
  const [a, b] = [await addPeer(page, 'a', { withList: true }), await addPeer(page, 'b')]
  for (const peer of [a, b]) await join(peer, a)
  const card = a.view.locator('.popup-container .popupAnnotation')
  await a.handle.evaluate(({ app }) => app.changeAnnotationType('Text'))
  await mouseOn(page, 'a').click([80, 400])
  await card.waitFor()
  await a.handle.evaluate(({ app }) => app.UIManager.cancelFocusAnnots())

  await deliver(a, b)
  await b.view.locator('.annotation[data-subtype="Text"]').click()
  await b.write('seen')
  await deliver(b, a)
  await expect.poll(() => card.locator('.popupContent').allTextContents()).toEqual(['seen'])
  expect(await card.isVisible()).toBe(false)
})
