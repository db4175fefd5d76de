import { quadOf, recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { centerOf, mouse } from '@tests/fixtures/mouse'
import { insert, openPageToAnnotate } from '@tests/fixtures/openViewer'
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { describe, expect, test, vi } from 'vitest'
import type { AnnotationElement } from './AnnotationElement'
import type { OperationOption } from './controlBar/OperationOption'
import { createCustomSquareClass } from './square/SquareAnnotationElement'

const BOX: Rect = [100, 100, 200, 160]
const OTHER_BOX: Rect = [100, 300, 200, 360]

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
  const { app } = await openPageToAnnotate()
  const square = insert(app, recordOf('Square', BOX))
  const parts = [OTHER_BOX, [300, 300, 400, 320] satisfies Rect].map((rect) =>
    insert(app, recordOf('Highlight', rect, { popupId: 'thread' })),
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
  const { app, layer } = await openPageToAnnotate()
  const destroyed = vi.fn()
  app.eventBus.on('annot-destroyed', destroyed)
  const square = insert(app, recordOf('Square', BOX, { tags: ['<b>price</b>'] }))
  const { tagsContainer, div } = layer
  expect(tagsContainer.textContent).toBe('<b>price</b>')
  square.destroy()
  square.destroy()
  expect(destroyed).toHaveBeenCalledOnce()
  expect(div.querySelector('.widget, .widget-tag, .control-bar-wrapper')).toBeNull()
})

test('an update shows the new runs, strokes and line endings, and none of the old', async () => {
  const { app } = await openPageToAnnotate()
  const countAfter = (element: AnnotationElement, change: object, selector: string) => {
    insert(app, { ...element.data, ...change })
    return element.container.querySelectorAll(selector).length
  }
  const highlight = insert(app, recordOf('Highlight', BOX))
  expect(countAfter(highlight, { quadPoints: [quadOf(BOX), quadOf(OTHER_BOX)] }, '.annotation-quad')).toBe(2)
  expect(countAfter(highlight, { quadPoints: [] }, '.annotation-quad')).toBe(0)
  const ink = insert(app, recordOf('Ink', BOX))
  expect(countAfter(ink, { inkLists: [quadOf(BOX), quadOf(BOX)] }, 'path.front')).toBe(2)
  const line = insert(app, recordOf('Line', BOX, { lineEndpoints: ['Circle', 'Circle'] }))
  expect(countAfter(line, { lineEndpoints: ['None', 'Diamond'] }, 'marker')).toBe(1)
})

test('the strokes of an ink have the colour of its record, and their own where it has none', async () => {
  const { app } = await openPageToAnnotate()
  const strokeWith = (color?: number[]) => {
    const { container } = insert(app, recordOf('Ink', BOX, { id: 'ink', color }))
    return getComputedStyle(container.querySelector('.annotation-path') ?? container).stroke
  }
  expect([[255, 0, 0], undefined, [0, 0, 255]].map(strokeWith)).toEqual([
    'rgb(255, 0, 0)',
    'rgb(200, 133, 218)',
    'rgb(0, 0, 255)',
  ])
})

test('a highlight covers its run in whichever order the corners are given', async () => {
  const { app } = await openPageToAnnotate()
  const [topLeft, topRight, bottomLeft, bottomRight] = quadOf(BOX)
  const highlight = insert(
    app,
    recordOf('Highlight', BOX, { quadPoints: [[bottomLeft, bottomRight, topRight, topLeft]] }),
  )
  expect(highlight.widget?.outlines).toEqual([BOX])
})

test('a note shows the icon that it names, and a comment where there is none to show', async () => {
  const { app } = await openPageToAnnotate()
  const iconOf = (name?: string) => {
    const { container } = insert(app, recordOf('Text', [20, 20, 40, 40], { name }))
    return container.querySelector('use')?.getAttribute('href')
  }
  expect(['NewParagraph', 'Star', 'NoIcon', undefined].map(iconOf)).toEqual([
    '#icon-annotation-newparagraph',
    ...Array(3).fill('#icon-annotation-comment'),
  ])
})

test('a link opens web and mail addresses only, and a reply is not on the page', async () => {
  const { app } = await openPageToAnnotate()
  const urls = ['https://example.com/a', 'mailto:a@example.com', ' JavaScript:alert(1)', 'file:///etc/passwd', 'a.html']
  const links = urls.map((url) => insert(app, recordOf('Link', BOX, { url })))
  expect(links.map(({ container }) => container.querySelector('a') !== null)).toEqual([true, true, false, false, false])
  const reply = insert(app, recordOf('Text', BOX, { inReplyTo: links[0].id, replyType: 'R' }))
  expect(reply.container.isConnected).toBe(false)
})

test('a link opens by a click, but neither at the end of a drag nor for a tool that uses the click', async () => {
  const { app } = await openPageToAnnotate()
  const link = insert(app, recordOf('Link', BOX, { url: 'https://example.com/a' }))
  const heard = vi.fn()
  app.eventBus.on('annot-click', heard)
  const [x, y] = centerOf(link.container)
  const opensIn = (tool: string, distance = 0) => {
    app.changeAnnotationType(tool)
    mouse('mousedown', [x, y])
    mouse('mouseup', [x + distance, y])
    let isOpened = false
    const stopAtWindow = (click: Event) => {
      isOpened = !click.defaultPrevented
      click.preventDefault()
    }
    window.addEventListener('click', stopAtWindow, { once: true })
    mouse('click', [x + distance, y], { detail: 1 })
    return isOpened
  }
  expect([opensIn('Null'), opensIn('Null', 20), opensIn('Square')]).toEqual([true, false, false])
  expect([opensIn('SelectText', 2), opensIn('SelectText', 20)]).toEqual([true, false])
  expect(heard).toHaveBeenCalledTimes(5)
})

test('a text difference has the extension draw its marks when it is shown and when it changes', async () => {
  const { app } = await openPageToAnnotate()
  const drawing = vi.fn()
  const extension = { name: 'text-diff', install() {}, createTextDiffAnnotElementHelper: () => ({ drawing }) }
  app.installExtension(extension)
  const element = insert(app, recordOf('TextDiff', BOX))
  insert(app, { ...element.data, diffTextList: ['a', 'b'] })
  expect(drawing).toHaveBeenCalledTimes(2)
  app.appContainer.classList.add('hidden-text-diff-annots')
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
    const { app } = await openPageToAnnotate()
    app.registerAnnotation(AnnotationType.Square, { customType: 'mark', events: ['click'] })
    app.registerAnnotation(AnnotationType.Square, { customType: 'fixed', locked: true })
    const heard: unknown[] = []
    for (const name of ['annot-click', 'annot-dblclick', 'annot-focus'] as const)
      app.eventBus.on(name, () => heard.push(name))
    const mark = insert(app, recordOf('Square', BOX, { customType: 'mark' }))
    const locked = insert(app, recordOf('Square', OTHER_BOX, { customType: 'fixed' }))
    for (const { container } of [mark, locked])
      for (const type of ['click', 'dblclick']) mouse(type, centerOf(container))
    expect(heard).toEqual(['annot-click'])
  })

  test("an update to another type swaps the look; one to another kind's type changes nothing", async () => {
    const { app } = await openPageToAnnotate()
    app.registerAnnotation(AnnotationType.Square, {
      customType: 'a',
      classNames: ['look-a'],
      dataset: [['side', 'left']],
    })
    app.registerAnnotation(AnnotationType.Square, { customType: 'b', classNames: ['look-b'] })
    app.registerAnnotation(AnnotationType.Polygon, { customType: 'zone' })
    const element = insert(app, recordOf('Square', BOX, { customType: 'a', dataset: [{ key: 'diffId', value: 7 }] }))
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
    const { app } = await openPageToAnnotate()
    app.registerAnnotation(AnnotationType.Link, { customType: 'jump' })
    app.customOperations.Square = { bottom: [operation('note')], fixed: [operation('crop')] }
    app.customOperations.Stamp = { fixed: [operation('crop')] }
    app.customOperations.jump = { 'right-top': [operation('go')] }
    const square = insert(app, recordOf('Square', BOX))
    const foreign = insert(app, recordOf('Square', BOX, { authorID: 'someone else' }))
    const link = insert(app, recordOf('Link', OTHER_BOX, { customType: 'jump' }))
    expect(buttonTypes(square)).toEqual(['fixed: move delete highlight crop', 'bottom: note'])
    expect(buttonTypes(foreign)).toEqual(['fixed: crop', 'bottom: note'])
    expect(buttonTypes(insert(app, recordOf('Stamp', BOX)))).toEqual([])
    expect([buttonTypes(link), button(link, 'go')?.checkVisibility()]).toEqual([['right-top: go'], true])
    insert(app, { ...link.data, customType: undefined })
    expect(app.appContainer.querySelector('[data-type="go"]')).toBeNull()
  })

  test('one button is checked at a time, and "move" leaves it so', async () => {
    const { app } = await openPageToAnnotate()
    app.customOperations.Line = { fixed: [operation('pen', true), operation('eraser', true)] }
    const line = insert(app, recordOf('Line', BOX))
    line.focus = true
    const checkedAfter = (type: string) => {
      for (const event of ['mousedown', 'mouseup']) mouse(event, centerOf(button(line, type)))
      return Array.from(line.controlBar?.wrapper.querySelectorAll('li.active') ?? [], (li) =>
        li.getAttribute('data-type'),
      )
    }
    expect(['pen', 'eraser', 'move', 'eraser'].map(checkedAfter)).toEqual([['pen'], ['eraser'], ['eraser'], []])
  })

  test('a popup that has no room beside its annotation does not cover the buttons', async () => {
    const { app } = await openPageToAnnotate()
    app.appContainer.style.width = '500px'
    const note = recordOf('Text', [400, 100, 420, 120])
    const [element] = threadOf(note, 'why').map((record) => insert(app, record))
    element.focus = true
    await expect.poll(() => document.querySelector('.popupAnnotation')?.checkVisibility()).toBe(true)
    mouse('mousedown', centerOf(button(element, 'delete')))
    expect(app.annotationManager.filter()).toEqual([])
  })

  test('"highlight" turns a square yellow and back, "delete" removes it', async () => {
    const { app } = await openPageToAnnotate()
    const square = insert(app, recordOf('Square', BOX))
    square.focus = true
    const lookAfterPress = () => {
      mouse('mousedown', centerOf(button(square, 'highlight')))
      const { fill, stroke } = getComputedStyle(square.content ?? square.container)
      return [fill, stroke, getComputedStyle(square.container).mixBlendMode]
    }
    expect(lookAfterPress()).toEqual(['rgb(250, 205, 90)', 'none', 'multiply'])
    expect(lookAfterPress()).toEqual(['none', 'rgb(72, 145, 243)', 'normal'])
    mouse('mousedown', centerOf(button(square, 'delete')))
    expect([app.annotationManager.has(square.id), square.container.isConnected]).toEqual([false, false])
  })
})
