/*
 * Drives a stored text selection through a running viewer and checks what it covers, how it
 * answers keys and which marks it yields. Every test starts from places 2 to 6 of a page with two
 * lines of twelve characters, so the expected texts and indexes count from there. Where the result
 * of `pressKey` is checked, false means that the key's default was prevented, true that the key
 * was left alone.
 */
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import { atChar, dragSelect, pressKey, selectedTexts, textPage } from '@tests/fixtures/selectText'
import { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { expect, test, vi } from 'vitest'
import { SelectTextAnnotationElement } from './SelectTextAnnotationElement'

/** Stores a selection of the third to the sixth character of the first line. */
async function openStoredSelection(customType?: string) {
  const app = await openViewer({ pages: [textPage('甲方应当按期支付全部货款', '乙方应当按期交付全部货物')] })
  if (customType) app.registerAnnotation(AnnotationType.SelectText, { customType, classNames: ['quoted'] })
  const record = new AnnotationData({ rect: [64, 29, 112, 43], pageNumber: 1 }, AnnotationType.SelectText, customType)
  const [element] = app.insertAnnotation([record])
  if (!(element instanceof SelectTextAnnotationElement)) throw new Error('The record was not drawn')
  // `charCount` is set last, after the text, outlines and line stops; until then the element
  // ignores keys and its text may still be empty.
  await vi.waitUntil(() => element.charCount, { timeout: 15_000 })
  return { app, element }
}

test('it marks the text of its record, at every zoom, and leaves with it', async () => {
  const { app, element } = await openStoredSelection('quotation')
  const { text, rects } = element.toJSON()
  expect(text).toBe('应当按期')
  expect(rects?.map(([x1, , x2]) => [x1, x2].map(Math.round))).toEqual([[64, 112]])
  expect(element.container.matches('.select-text.quoted')).toBe(true)

  const layer = await showPage(app, 1, { zoom: 1.5 })
  const box = element.container.querySelector('.text-box')?.getBoundingClientRect()
  // The line is 112 - 64 = 48 points wide; zoom 1.5 at 96/72 pixels per point doubles that to 96,
  // and the left edge at 64 to 128.
  expect(box?.width).toBeCloseTo(96, 0)
  expect(box?.left).toBeCloseTo(layer.div.getBoundingClientRect().left + 128, 0)

  app.removeAnnotationById(element.id)
  expect(layer.div.querySelector('.text-box')).toBeNull()
  expect(pressKey('ArrowRight', { shiftKey: true }, layer.div)).toBe(true)
})

test('it follows the arrow keys of its page and leaves all other typing alone', async () => {
  const { app, element } = await openStoredSelection()
  const changed = vi.fn()
  app.addEventListener('selection-changed', changed)
  async function move(key: string, shiftKey: boolean) {
    expect(pressKey(key, { shiftKey }, element.layer)).toBe(false)
    // `loading` is already set when `pressKey` returns; a key sent before it clears would be
    // swallowed without moving anything.
    await vi.waitUntil(() => !element.loading, { timeout: 15_000, interval: 5 })
    return element.text
  }
  expect(await move('ArrowRight', true)).toBe('应当按期支')
  // Down takes the focus from place 7 to place 19, one line of twelve further, while Shift keeps
  // the anchor at 2.
  expect(await move('ArrowDown', true)).toBe('应当按期支付全部货款乙方应当按期交')
  expect(await move('ArrowLeft', false)).toBe('')
  expect(element.getIndexAndCount()).toEqual([2, 0])
  // A caret's outline has no height, so the cursor must borrow that of the character's box.
  expect(element.cursor?.getBBox().height).toBeGreaterThan(10)
  expect(changed).toHaveBeenCalledTimes(3)

  const field = document.createElement('textarea')
  element.layer?.append(field)
  expect(pressKey('ArrowLeft', {}, field)).toBe(true)
  expect(pressKey('a', {}, element.layer)).toBe(true)
  expect(pressKey('ArrowLeft', { shiftKey: true }, document.body)).toBe(true)
})

test('the arrow keys change the user’s own selection, where there is one', async () => {
  const { app, element } = await openStoredSelection()
  await dragSelect(app, atChar(app, 1, 1, 0), atChar(app, 1, 1, 2))
  // The dragged selection's widget lies in the layer, which makes the stored element pass over the
  // key.
  pressKey('ArrowRight', { shiftKey: true })
  await expect.poll(() => selectedTexts(app)).toEqual(['乙方应'])
  expect(element.text).toBe('应当按期')
})

test('a mark made of it covers the same text and is linked with its popup', async () => {
  const { app, element } = await openStoredSelection()
  const [mark, popup] = element.genUnderlineDatas()
  expect([mark.popupId, popup.parentId, popup.parentType]).toEqual([popup.id, mark.id, 'Underline'])
  app.createAnnotationsBasedSelectionData(mark, popup)
  expect(await app.getAnnotationById(mark.id)?.getText()).toBe('应当按期')
})
