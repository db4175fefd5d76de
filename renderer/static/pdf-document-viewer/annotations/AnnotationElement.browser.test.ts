import { openAnnotationViewer } from '@tests/fixtures/AnnotationTestViewer'
import { quadOf, recordOf } from '@tests/fixtures/annotationRecords'
import { centerOf, mouse } from '@tests/fixtures/mouse'
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { describe, expect, test, vi } from 'vitest'
import type { AnnotationElement } from './AnnotationElement'
import type { OperationOption } from './controlBar/OperationOption'
import { createCustomSquareClass } from './square/SquareAnnotationElement'

const BOX: Rect = [100, 100, 200, 160]
const OTHER_BOX: Rect = [100, 300, 200, 360]

async function openPage() {
  const viewer = await openAnnotationViewer()
  await viewer.show({ zoom: 0.75 })
  return viewer
}

const button = (element: AnnotationElement, type: string) =>
  element.controlBar?.wrapper.querySelector(`[data-type="${type}"]`)

const buttonTypes = ({ controlBar }: AnnotationElement) =>
  Array.from(controlBar?.ctrls ?? [], ([position, items]) => `${position}: ${items.map(({ type }) => type).join(' ')}`)

const operation = (type: string, allowChecked = false): OperationOption => ({
  type,
  allowChecked,
  render: () => document.createElement('li'),
})

test('a click focuses an annotation with all its parts, and takes focus, handles and bar from the others', async () => {
  const viewer = await openPage()
  const square = viewer.insert(recordOf('Square', BOX))
  const parts = [OTHER_BOX, [300, 300, 400, 320] satisfies Rect].map((rect) =>
    viewer.insert(recordOf('Highlight', rect, { popupId: 'thread' })),
  )
  const state = () => [
    square.container.querySelectorAll('.resize-point').length,
    button(square, 'move')?.checkVisibility(),
  ]
  mouse('click', centerOf(square.container))
  expect(state()).toEqual([8, true])
  expect(button(square, 'move')?.querySelector('use')?.getAttribute('href')).toBe('#icon-move')
  mouse('click', centerOf(parts[0].container))
  expect([square, ...parts].map(({ focus }) => focus)).toEqual([false, true, true])
  expect(state()).toEqual([0, false])
})

test('tags are plain text and go with their annotation, which is announced as destroyed once', async () => {
  const viewer = await openPage()
  const destroyed = vi.fn()
  viewer.app.eventBus.on('annot-destroyed', destroyed)
  const square = viewer.insert(recordOf('Square', BOX, { tags: ['<b>price</b>'] }))
  const { tagsContainer, div } = await viewer.show()
  expect(tagsContainer.textContent).toBe('<b>price</b>')
  square.destroy()
  square.destroy()
  expect(destroyed).toHaveBeenCalledOnce()
  expect(div.querySelector('.widget, .widget-tag, .control-bar-wrapper')).toBeNull()
})

test('an update shows the new runs, strokes and line endings, and none of the old', async () => {
  const viewer = await openPage()
  const countAfter = (element: AnnotationElement, change: object, selector: string) => {
    viewer.insert({ ...element.data, ...change })
    return element.container.querySelectorAll(selector).length
  }
  const highlight = viewer.insert(recordOf('Highlight', BOX))
  expect(countAfter(highlight, { quadPoints: [quadOf(BOX), quadOf(OTHER_BOX)] }, '.annotation-quad')).toBe(2)
  expect(countAfter(highlight, { quadPoints: [] }, '.annotation-quad')).toBe(0)
  const ink = viewer.insert(recordOf('Ink', BOX))
  expect(countAfter(ink, { inkLists: [quadOf(BOX), quadOf(BOX)] }, 'path.front')).toBe(2)
  const line = viewer.insert(recordOf('Line', BOX, { lineEndpoints: ['Circle', 'Circle'] }))
  expect(countAfter(line, { lineEndpoints: ['None', 'Diamond'] }, 'marker')).toBe(1)
})

test('a link opens web and mail addresses only, and a reply is not on the page', async () => {
  const viewer = await openPage()
  const urls = ['https://example.com/a', 'mailto:a@example.com', ' JavaScript:alert(1)', 'file:///etc/passwd', 'a.html']
  const links = urls.map((url) => viewer.insert(recordOf('Link', BOX, { url })))
  expect(links.map(({ container }) => container.querySelector('a') !== null)).toEqual([true, true, false, false, false])
  const reply = viewer.insert(recordOf('Text', BOX, { inReplyTo: links[0].id, replyType: 'R' }))
  expect(reply.container.isConnected).toBe(false)
})

test('a text difference has the extension draw its marks when it is shown and when it changes', async () => {
  const viewer = await openPage()
  const drawing = vi.fn()
  const { annotationService } = (await viewer.show()).annotationConfig
  annotationService.textDiffExtension = { createTextDiffAnnotElementHelper: () => ({ drawing }) }
  const element = viewer.insert(recordOf('TextDiff', BOX))
  viewer.insert({ ...element.data, diffTextList: ['a', 'b'] })
  expect(drawing).toHaveBeenCalledTimes(2)
  viewer.app.appContainer.classList.add('hidden-text-diff-annots')
  expect(element.container.checkVisibility()).toBe(false)
})

describe('custom types', () => {
  test.each([
    ['', '自定义annotation的"customType"不能为空'],
    ['Highlight', '"Highlight"不能作为自定义annotation的"customType"'],
    ['5', '"5"不能作为自定义annotation的"customType"'],
  ])('the name "%s" is refused', (customType, message) => {
    expect(() => createCustomSquareClass({ customType })).toThrow(message)
  })

  test('they pass on the events they name, take no focus by a click, and pass on nothing when locked', async () => {
    const viewer = await openPage()
    viewer.app.registerAnnotation(AnnotationType.Square, { customType: 'mark', events: ['click'] })
    viewer.app.registerAnnotation(AnnotationType.Square, { customType: 'fixed', locked: true })
    const heard: unknown[] = []
    for (const name of ['annot-click', 'annot-dblclick', 'annot-focus'] as const)
      viewer.app.eventBus.on(name, () => heard.push(name))
    const mark = viewer.insert(recordOf('Square', BOX, { customType: 'mark' }))
    const locked = viewer.insert(recordOf('Square', OTHER_BOX, { customType: 'fixed' }))
    for (const { container } of [mark, locked])
      for (const type of ['click', 'dblclick']) mouse(type, centerOf(container))
    expect(heard).toEqual(['annot-click'])
  })

  test("an update to another type swaps the look; one to another kind's type changes nothing", async () => {
    const viewer = await openPage()
    viewer.app.registerAnnotation(AnnotationType.Square, {
      customType: 'a',
      classNames: ['look-a'],
      dataset: [['side', 'left']],
    })
    viewer.app.registerAnnotation(AnnotationType.Square, { customType: 'b', classNames: ['look-b'] })
    viewer.app.registerAnnotation(AnnotationType.Polygon, { customType: 'zone' })
    const element = viewer.insert(recordOf('Square', BOX, { customType: 'a', dataset: [{ key: 'diffId', value: 7 }] }))
    const { id, container } = element
    expect(container.matches('.annotation.look-a[data-side="left"][data-diff-id="7"]')).toBe(true)
    element.update(recordOf('Square', BOX, { id, customType: 'b' }))
    expect(() => element.update(recordOf('Square', OTHER_BOX, { id, customType: 'zone' }))).toThrow(
      "The current custom type 'zone' does not match the parent type 'Square'",
    )
    expect(container.matches('.annotation.look-b[data-custom-type="b"]:not(.look-a, [data-side])')).toBe(true)
    expect(element.outline).toEqual(BOX)
  })
})

describe('the control bar', () => {
  test('registered operations follow the built-in ones; a custom type has its own only', async () => {
    const viewer = await openPage()
    viewer.app.registerAnnotation(AnnotationType.Link, { customType: 'jump' })
    viewer.app.customOperations.Square = { bottom: [operation('note')], fixed: [operation('crop')] }
    viewer.app.customOperations.Stamp = { fixed: [operation('crop')] }
    viewer.app.customOperations.jump = { 'right-top': [operation('go')] }
    const square = viewer.insert(recordOf('Square', BOX))
    const foreign = viewer.insert(recordOf('Square', BOX, { authorID: 'someone else' }))
    const link = viewer.insert(recordOf('Link', OTHER_BOX, { customType: 'jump' }))
    expect(buttonTypes(square)).toEqual(['fixed: move delete highlight crop', 'bottom: note'])
    expect(buttonTypes(foreign)).toEqual(['fixed: crop', 'bottom: note'])
    expect(buttonTypes(viewer.insert(recordOf('Stamp', BOX)))).toEqual([])
    expect([buttonTypes(link), button(link, 'go')?.checkVisibility()]).toEqual([['right-top: go'], true])
  })

  test('one button is checked at a time, and "move" leaves it so', async () => {
    const viewer = await openPage()
    viewer.app.customOperations.Line = { fixed: [operation('pen', true), operation('eraser', true)] }
    const line = viewer.insert(recordOf('Line', BOX))
    line.focus = true
    const checkedAfter = (type: string) => {
      for (const event of ['mousedown', 'mouseup']) mouse(event, centerOf(button(line, type)))
      return Array.from(line.controlBar?.wrapper.querySelectorAll('li.active') ?? [], (li) =>
        li.getAttribute('data-type'),
      )
    }
    expect(['pen', 'eraser', 'move', 'eraser'].map(checkedAfter)).toEqual([['pen'], ['eraser'], ['eraser'], []])
  })

  test('"highlight" turns a square yellow and back, "delete" removes it', async () => {
    const viewer = await openPage()
    const square = viewer.insert(recordOf('Square', BOX))
    square.focus = true
    const lookAfterPress = () => {
      mouse('mousedown', centerOf(button(square, 'highlight')))
      const { fill, stroke } = getComputedStyle(square.content ?? square.container)
      return [fill, stroke, getComputedStyle(square.container).mixBlendMode]
    }
    expect(lookAfterPress()).toEqual(['rgb(250, 205, 90)', 'none', 'multiply'])
    expect(lookAfterPress()).toEqual(['none', 'rgb(72, 145, 243)', 'normal'])
    mouse('mousedown', centerOf(button(square, 'delete')))
    expect([viewer.app.annotationManager.has(square.id), square.container.isConnected]).toEqual([false, false])
  })
})
