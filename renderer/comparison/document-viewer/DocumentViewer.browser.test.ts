/*
 * Mounts the viewer in a browser page and checks what a reader would meet there: marks, blending,
 * page changes and file names. Most tests go through `openViewer`, which returns only after the
 * first page is drawn, so that its marks can be read straight away. From then on they change props
 * or call the component's own methods, and recognise marks by their `data-id`.
 */
import { addressOfPdf } from '@tests/fixtures/openComparison'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import type { Rect } from '@/session/protocol/DiffRecord'
import DocumentViewer from './DocumentViewer.vue'
import type { PageAnnotation } from './PageAnnotation'

const OUTLINE: Rect = [90, 90, 200, 105]

/**
 * The mark counts its page from 1, its data from 0. With the viewer's `compareId` of '1', the
 * default 1 is the same comparison and 2 is another.
 */
function box(id: string, page: number, compareId = 1, outline = OUTLINE): PageAnnotation {
  const place = { id, type: 'diff-box', outline }
  return { ...place, pageNumber: page + 1, data: { ...place, page, compareId } }
}

async function openViewer(props: Partial<InstanceType<typeof DocumentViewer>['$props']> = {}) {
  const diffBox = {
    type: AnnotationType.Square,
    customType: 'diff-box',
    classNames: [],
    operation: [],
    isAlwaysShowControlBar: false,
  }
  const wrapper = mount(DocumentViewer, {
    props: {
      seat: 'left',
      pdfUrl: await addressOfPdf({ pages: Array(9).fill({}) }),
      compareId: '1',
      annotationTypes: [diffBox],
      ...props,
    },
    attrs: { style: 'position: fixed; inset: 0' },
    attachTo: document.body,
  })
  // Registered before the first expectation, so the viewer is unmounted even if opening it fails.
  onTestFinished(() => wrapper.unmount())
  // Right after mounting, the number of pages is not known yet.
  expect(wrapper.get('.page-tool').text()).toBe('/-')
  await expect.poll(() => wrapper.emitted('page-rendered'), { timeout: 40_000 }).toContainEqual([0])
  const idsOf = (selector: string) => wrapper.findAll(selector).map((mark) => mark.attributes('data-id'))
  return { wrapper, idsOf }
}

test('pages get their marks as they are drawn, and anew only when the marks are others', async () => {
  // A function, so that the second `setProps` hands in equal marks as new objects.
  const pageAnnotations = () => ({ 0: [box('a', 0), box('b', 0, 2)], 7: [box('far', 7)] })
  const highlightData = { 0: [{ id: 'word', page: 0, chars: [{ box: OUTLINE }] }] }
  const { wrapper, idsOf } = await openViewer({ pageAnnotations: pageAnnotations(), highlightData })
  expect(idsOf('.annotation')).toEqual(['a', 'b', 'word'])
  expect(idsOf('.other-compare-result')).toEqual(['b'])

  const { element } = wrapper.get('[data-id="a"]')
  await wrapper.setProps({ pageAnnotations: pageAnnotations() })
  // Had the mark been drawn anew, this element would have left the page.
  expect(element.isConnected).toBe(true)
  await wrapper.setProps({ pageAnnotations: { ...pageAnnotations(), 0: [box('c', 0)] } })
  // Only the boxes are exchanged; the search highlight of the same page stays.
  expect(idsOf('.annotation')).toEqual(['c', 'word'])

  wrapper.vm.jumpToPage(7)
  // The marks of page 7 come when that page is drawn, some time after the jump.
  await expect.poll(() => idsOf('.annotation')).toContain('far')
})

test('boxes at one place make no dark bar, and one by itself stands out on a coloured cell, too', async () => {
  const apart: Rect = [90, 300, 200, 315]
  // `b` lies exactly on `a` and comes later, so it alone is blended with `darken`. Multiplying
  // twice would deepen the colour; `c` touches neither.
  const { wrapper } = await openViewer({ pageAnnotations: { 0: [box('a', 0), box('b', 0), box('c', 0, 1, apart)] } })
  const blends = wrapper.findAll('.annotation').map(({ element }) => getComputedStyle(element).mixBlendMode)
  expect(blends).toEqual(['multiply', 'darken', 'multiply'])
})

test('an underline gives way to its mark while that is active', async () => {
  const { wrapper, idsOf } = await openViewer({
    pageAnnotations: { 0: [box('a', 0), box('b', 0)] },
    annotationActived: ['a'],
    enableUnderlineShowAllDiff: true,
  })
  // Of each box and its underline just one should match: the box while active, otherwise the
  // underline.
  const seen = () => idsOf('.annotation.active, .underline-result:not(.hidden)')
  expect(seen()).toEqual(['a', 'b$$underlineBlock'])
  wrapper.vm.clearActiveMarks()
  expect(seen()).toEqual(['a$$underlineBlock', 'b$$underlineBlock'])
})

test('the page field goes to pages that exist; an offset counts in points', async () => {
  const { wrapper } = await openViewer()
  const field = wrapper.get('.page-tool input')
  // There are nine pages, so 0 and 10 are out of range; 2.5 is not whole and x is no number. Only
  // 4 may raise an event.
  for (const typed of ['0', '10', '2.5', 'x', '4']) {
    await field.setValue(typed)
    await field.trigger('keydown', { key: 'Enter' })
  }
  expect(wrapper.emitted('page-changed')).toEqual([[4]])

  wrapper.vm.setScale(1.5)
  wrapper.vm.jumpToPage(5, [0, 100])
  const { element: page } = wrapper.get('.page[data-page-number="6"]')
  const pageTop = page.getBoundingClientRect().top + page.clientTop
  // 100 points are 100 * 96 / 72 CSS pixels, and at scale 1.5 that makes 200. `jumpToPage` counts
  // from 0, so 5 is the page numbered 6, and `clientTop` leaves out its border.
  expect(wrapper.get('.viewer').element.getBoundingClientRect().top - pageTop).toBeCloseTo(200, 0)
})

test.each([
  { seat: 'left', place: '.bottom-bar' },
  { seat: 'right', place: '.toolbar-middle' },
] as const)('the $seat file name stands in $place when the sides differ', ({ seat, place }) => {
  const wrapper = mount(DocumentViewer, {
    props: { seat, fileName: '合同.pdf', showFileNameMode: 'left_bottom_right_top' },
  })
  // One match in all, so the name is not repeated in the other bar.
  expect(wrapper.findAll('.file-name')).toHaveLength(1)
  expect(wrapper.get(place).text()).toContain('合同.pdf')
  wrapper.unmount()
})
