import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { layoutTop } from '../control-bar/layoutTop'
import { SIDES } from '../ShownDiff'
import type { MarkedDiff } from './formatDiffNode'
import HtmlDocumentViewer from './HtmlDocumentViewer.vue'

enableAutoUnmount(afterEach)

async function show(htmlRaw: string, props: Partial<InstanceType<typeof HtmlDocumentViewer>['$props']> = {}) {
  const viewer = mount(HtmlDocumentViewer, {
    props: { side: 'left', htmlRaw, ...props },
    attrs: { style: 'width: 500px; height: 240px' },
    attachTo: document.body,
  })
  await expect.poll(() => viewer.emitted('html-rendered')).toHaveLength(1)
  const texts = (selector: string) => viewer.findAll(selector).map((element) => element.text())
  const colourOf = (selector: string) => getComputedStyle(viewer.get(selector).element).color
  return { viewer, texts, colourOf }
}

const change = (id: number, node_id: string): MarkedDiff => ({
  id,
  type: 'chars_change',
  left: [{ node_id, highlights: [[0, 1]] }],
})
const paragraphs = (...ids: string[]) =>
  ids
    .map((id) => `<p data-zqdid="${id}" style="height:300px;margin:0"><span data-zqdid="${id}1">${id}${id}</span></p>`)
    .join('')
const sheet = (name: string, height: number, cell = name) =>
  `<table data-zqd-sheetname="${name}" style="height:${height}px;border-spacing:0"><tr><td data-zqdid="${name[0]}">${cell}</table>`

const [RED, BLACK] = ['rgb(255, 0, 0)', 'rgb(0, 0, 0)']

test('the current difference stands out and is centred; with all shown, only the emphasis moves', async () => {
  const diffList = [change(2, 'a1'), change(12, 'b1')]
  const { viewer, texts } = await show(paragraphs('a', 'b', 'c'), { diffList })
  await viewer.setProps({ selectDiffItem: diffList[1] })
  expect([texts('.diff-active'), texts('.diff-block'), texts('.diff-item')]).toEqual([['b'], ['bb'], []])
  // taller than the pane, so its top is shown
  const topOf = (selector: string) => viewer.get(selector).element.getBoundingClientRect().top
  expect(topOf('.diff-block')).toBe(topOf('.common-container'))

  await viewer.setProps({ isOnlyShowCurrentDiff: false })
  await viewer.setProps({ selectDiffItem: diffList[0] })
  expect([texts('.diff-active'), texts('.diff-block'), texts('.diff-item')]).toEqual([['a'], ['aa', 'bb'], ['a', 'b']])
})

test.each([
  { place: 'paragraph', html: (text: string) => `<p data-zqdid="a">${text}</p>` },
  { place: 'cell', html: (text: string) => `<table><tr><td data-zqdid="a">${text}</table>` },
])('in a $place that is higher than the pane, the changed word is brought into its middle', async ({ html }) => {
  const text = 'The seller delivers in time. '.repeat(100)
  const highlights: [number, number][] = [[text.length, text.length + 2]]
  const diff = { ...change(1, 'a'), left: [{ node_id: 'a', highlights }] }
  const { viewer } = await show(html(`${text}30 days. ${text}`), { diffList: [diff], selectDiffItem: diff })
  const pane = viewer.get('.common-container').element
  const offMiddle = () => {
    const [word, around] = [viewer.get('.diff-active').element, pane].map((element) => element.getBoundingClientRect())
    return Math.abs(word.top + word.bottom - around.top - around.bottom) / 2
  }
  viewer.vm.scrollDiffAnchorToCenter(1)
  expect(offMiddle()).toBeLessThan(5)
  pane.scrollTop = 0
  await viewer.setProps({ isOnlyShowCurrentDiff: false })
  expect(offMiddle()).toBeLessThan(5)
})

test('a difference that was not listed is marked when selected, once', async () => {
  const { viewer } = await show(paragraphs('a'))
  const diff = { id: 1, type: 'para_insert', left: [{ node_id: 'lost' }, { node_id: 'a' }] }
  await viewer.vm.checkDiffItemDom(diff)
  await viewer.setProps({ selectDiffItem: diff, diffList: [diff] })
  await viewer.vm.checkDiffItemDom(diff)
  expect(viewer.findAll('[data-diff-type="no-diff-paragraph"]').map((mark) => mark.classes())).toEqual([
    ['diff-active'],
  ])
})

test('differences that arrive after the document are marked', async () => {
  const { viewer, texts } = await show(paragraphs('a', 'b'), { isOnlyShowCurrentDiff: false })
  await viewer.setProps({ diffList: [change(1, 'a1'), change(2, 'b1')] })
  expect(texts('.diff-item')).toEqual(['a', 'b'])
})

test('only differences: those of the list, the current one, none, and back', async () => {
  const { viewer } = await show(paragraphs('a', 'b', 'c'), { diffList: [change(1, 'a1'), change(2, 'c1')] })
  const seenWith = async (props: object) => {
    await viewer.setProps(props)
    const visible = viewer.findAll('p > span').filter(({ element }) => element.checkVisibility())
    return visible.map((span) => span.text()).join('')
  }
  expect(await seenWith({ isOnlyShowDiffs: true, isOnlyShowCurrentDiff: false })).toBe('aacc')
  expect(await seenWith({ isOnlyShowCurrentDiff: true })).toBe('')
  expect(await seenWith({ currentDiffIndex: 1 })).toBe('cc')
  expect(await seenWith({ isOnlyShowDiffs: false })).toBe('aabbcc')
})

test('only differences: a changed row keeps its other cells with all their paragraphs', async () => {
  const row = (id: string, amount: string) =>
    `<tr data-zqdid="${id}"><td data-zqdid="${id}1"><p data-zqdid="${id}2">Net</p><p data-zqdid="${id}3">price</p></td>
      <td data-zqdid="${id}4"><p data-zqdid="${id}5">${amount}</p></td></tr>`
  const { viewer } = await show(`<table data-zqdid="t">${row('a', '300')}${row('b', '400')}</table>`, {
    diffList: [change(1, 'b5')],
    isOnlyShowCurrentDiff: false,
    isOnlyShowDiffs: true,
  })
  const visible = viewer.findAll('p').filter(({ element }) => element.checkVisibility())
  expect(visible.map((paragraph) => paragraph.text())).toEqual(['Net', 'price', '400'])
})

test('the sheets of a workbook count as if they stood below one another', async () => {
  const workbook = sheet('A', 300, '<table><td>nested</table>') + sheet('B: plan', 500) + sheet('C', 400)
  const diffList = [change(1, 'A'), change(2, 'C')]
  const { viewer, texts } = await show(workbook, { isExcel: true, diffList })
  const distance = () =>
    layoutTop(viewer.vm.getDiffDom(2) ?? document.body) - layoutTop(viewer.vm.getDiffDom(1) ?? document.body)
  expect(viewer.emitted('check-is-excel')).toEqual([[true]])
  expect([viewer.vm.getContentHeight(), distance()]).toEqual([1300, 800])

  await viewer.vm.checkDiffItemDom(diffList[1])
  expect([texts('.excel-table:not(.invisible)'), texts('button.active'), distance()]).toEqual([['C'], ['C'], 800])
  viewer.vm.setContentScrollTop(900)
  expect([viewer.vm.getContentContainer()?.scrollTop, viewer.vm.getContentScrollTop()]).toEqual([100, 900])

  await viewer.get('[data-table-tab="B: plan"]').trigger('click')
  expect(viewer.emitted('change-excel-table')).toEqual([['B: plan']])
})

test('both sides keep free what the customer-service bar covers, and the strip can follow a sheet to its end', async () => {
  const page = document.documentElement
  page.setAttribute('style', '--service-bar-height: 150px; --service-bar-width: 80px')
  onTestFinished(() => page.removeAttribute('style'))
  for (const side of SIDES) {
    const workbook = await show(sheet('A', 300), { side, isExcel: true })
    expect(workbook.viewer.get('.excel-sheet-content').element.scrollHeight).toBe(450)
    if (side === 'left') expect(workbook.viewer.vm.getContentHeight()).toBe(300 + 150 + 100)
    const word = await show(paragraphs('a'), { side })
    expect(word.viewer.get('.html-page').element.getBoundingClientRect().width).toBe(500 - 16 - 80)
  }
})

test('sideways, a difference comes just into view, and one wider than the pane shows its beginning', async () => {
  const block = (id: string, width: number) => `<p data-zqdid="${id}" style="margin-left:900px;width:${width}px">x</p>`
  const { viewer } = await show(block('a', 100) + block('b', 2000), { diffList: [change(1, 'a'), change(2, 'b')] })
  const pane = viewer.get('.common-container').element
  const leftEdgeOf = (id: number) => {
    viewer.vm.scrollDiffAnchorToCenter(id)
    return (viewer.vm.getDiffDom(id)?.getBoundingClientRect().left ?? 0) - pane.getBoundingClientRect().left
  }
  expect([1, 2, 2].map(leftEdgeOf)).toEqual([pane.clientWidth - 100, 0, 0])
})

test('a wide table scrolls by itself, and to its difference', async () => {
  const cells = Array.from({ length: 20 }, (_, at) => `<td data-zqdid="c${at}" style="min-width:90px">${at}</td>`)
  const { viewer } = await show(`<p>x</p><table><tr>${cells.join('')}</table>`, { diffList: [change(1, 'c19')] })
  const pane = viewer.get('.common-container').element
  expect(pane.scrollWidth).toBe(pane.clientWidth)
  viewer.vm.scrollDiffAnchorToCenter(1)
  const right = viewer.vm.getDiffDom(1)?.getBoundingClientRect().right
  expect(right).toBeLessThan(pane.getBoundingClientRect().right)
  expect(right).toBeGreaterThan(0)

  viewer.get('.table-scroller').element.scrollLeft = 0
  await viewer.vm.checkDiffItemDom(change(1, 'c19'))
  expect(viewer.vm.getDiffDom(1)?.getBoundingClientRect().right).toBe(right)
})

test('a wide table has a shadow at the edge where it goes on, and none at its end', async () => {
  const { viewer } = await show(`<table><tr><td style="min-width:900px">1,200,000.00</table>`)
  const scroller = viewer.get('.table-scroller').element
  const lightAtEdges = async () => {
    const png = await page.screenshot({ element: scroller, save: false })
    const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob())
    const context = new OffscreenCanvas(image.width, image.height).getContext('2d')
    context?.drawImage(image, 0, 0)
    return [3, image.width - 3].map((x) => context?.getImageData(x, 2, 1, 1).data[0])
  }
  expect(await lightAtEdges()).toEqual([255, expect.toSatisfy((light) => light < 230)])
  scroller.scrollLeft = scroller.scrollWidth
  expect(await lightAtEdges()).toEqual([expect.toSatisfy((light) => light < 230), 255])
})

test('a table without a sheet name makes the document a page', async () => {
  const { viewer, texts } = await show(`<title>title</title>${sheet('A', 10)}<table><td>B</table>`)
  expect([viewer.emitted('check-is-excel'), texts('.html-page')]).toEqual([[[false]], ['AB']])
})

test('styles keep to their sheet, their side and their document', async () => {
  const html = `<style data-zqd-sheetname="A">td { color: red }</style>${sheet('A', 9)}${sheet('B', 9)}`
  const left = await show(html, { isExcel: true })
  const right = await show(sheet('A', 9), { isExcel: true, side: 'right' })
  expect([left.colourOf('[data-zqdid=A]'), left.colourOf('[data-zqdid=B]'), right.colourOf('td')]).toEqual([
    RED,
    BLACK,
    BLACK,
  ])

  await left.viewer.setProps({ htmlRaw: sheet('A', 9) })
  expect(left.colourOf('td')).toBe(BLACK)
})

test('styles work as word processors write them: in a comment, by id, in lists', async () => {
  const { colourOf } = await show(
    '<style><!-- #top, [title="a,#b"], :is(i, u) { color: red } --></style><p id="top">a</p><b title="a,#b">b</b><u>c</u>',
  )
  expect(['.html-page p', 'b', 'u'].map(colourOf)).toEqual([RED, RED, RED])
})

const RUN = "document.documentElement.dataset.attacked = 'yes'"
const HOSTILE = `
  <base href="https://attacker.invalid/"><link rel="stylesheet" href="data:text/css,body{color:red}">
  <meta http-equiv="refresh" content="0;url=https://attacker.invalid/">
  <style>
    @import url("data:text/css,body{color:red}");
    p, body, .document-toolbar { color: red }
    p { body:has(&) { color: red } }
    @media all { body { color: red } }
    * { contain: none !important; overflow: visible !important }
  </style>
  <p id="Client" onclick="${RUN}" data-diff-id="1">text</p>
  <script>${RUN}</script><img src="data:," onerror="${RUN}"><svg onload="${RUN}"><script>${RUN}</script></svg>
  <iframe srcdoc="<script>parent.${RUN}</script>"></iframe><object data="data:text/html,x"></object><embed src="data:,">
  <form action="javascript:${RUN}"><input autofocus onfocus="${RUN}"><button>form</button></form>
  <math><mtext><table><mglyph><style><img src="data:," onerror="${RUN}"></style></table></mtext></math>
  <a href=" javascript:${RUN}">script</a><a href="#/login">route</a><a href="https://example.com/">web</a>
  <div style="position:fixed;inset:-9999px;z-index:99999"></div>`

test('a hostile document shows its text and does nothing else', async () => {
  const { viewer, colourOf } = await show(HOSTILE)
  const shown = viewer.get('.html-page')
  for (const element of shown.findAll('p, a:not([href])')) await element.trigger('click')
  await Promise.allSettled(shown.findAll('img').map(({ element }) => element.decode()))

  expect(shown.text().replace(/\s+/g, ' ')).toBe('text form scriptrouteweb')
  expect(document.documentElement.dataset.attacked).toBeUndefined()
  expect(window.Client).toBeUndefined()
  expect(shown.html()).not.toMatch(
    /<(script|iframe|object|embed|form|input|base|link|meta|style)| on\w+=|javascript:|data-diff/,
  )
  expect(shown.findAll('[href]').map((link) => link.attributes())).toEqual([
    { href: 'https://example.com/', target: '_blank', rel: 'noopener noreferrer' },
  ])

  expect([colourOf('p'), colourOf('.document-toolbar'), getComputedStyle(document.body).color]).toEqual([
    RED,
    BLACK,
    BLACK,
  ])
  const toolbar = viewer.get('.document-toolbar').element.getBoundingClientRect()
  for (const [x, y] of [
    [toolbar.x + 5, toolbar.y + 5],
    [900, 600],
  ]) {
    expect(shown.element.contains(document.elementFromPoint(x, y))).toBe(false)
  }
})
