import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import PopupReplyEditorElement from './PopupReplyEditorElement.vue'

async function setUp() {
  const attrs = { style: 'width: 200px; line-height: 20px; --viewer-border: grey' }
  const editor = mount(PopupReplyEditorElement, { props: { title: '批注' }, attrs, attachTo: document.body })
  onTestFinished(() => editor.unmount())
  const resizes = () => editor.emitted('editor-resize')?.length
  await expect.poll(resizes).toBe(1)
  return { editor, textarea: editor.get('textarea'), tip: () => editor.get('.tip').text(), resizes }
}

test('blank text is refused until something is typed; other text is sent trimmed', async () => {
  const { editor, textarea, tip } = await setUp()
  await textarea.setValue(' \n ')
  await textarea.trigger('keydown', { key: 'Enter', ctrlKey: true })
  expect([tip(), textarea.element.value, editor.emitted('submit')]).toEqual([
    '请输入内容后再发送批注',
    ' \n ',
    undefined,
  ])

  await textarea.setValue(' 同意\n')
  expect(tip()).toBe('Ctrl + 回车快速发送')
  await textarea.trigger('keydown', { key: 'Enter', shiftKey: true })
  await textarea.trigger('keydown', { key: 'Enter', metaKey: true })
  expect([textarea.element.value, editor.emitted('submit')]).toEqual(['', [['同意']]])
})

test('the limit is told when it is reached', async () => {
  const { textarea, tip } = await setUp()
  await textarea.setValue('字'.repeat(199))
  expect(tip()).toBe('Ctrl + 回车快速发送')
  await textarea.setValue('字'.repeat(200))
  expect(tip()).toBe('（限制 200 个字符）')
})

test.each(['one\ntwo\n', '违约责任'.repeat(12), 'x'.repeat(90)])(
  'the text area grows to hold %j exactly',
  async (text) => {
    const { textarea, resizes } = await setUp()
    await textarea.setValue(text)
    await expect.poll(resizes).toBe(2)
    const { clientHeight, style } = textarea.element
    style.height = '0'
    expect(clientHeight).toBe(textarea.element.scrollHeight)
  },
)

test('while an input method composes, the height waits', async () => {
  const { editor, textarea, resizes } = await setUp()
  await textarea.trigger('compositionstart')
  await textarea.setValue('wei yue ze ren '.repeat(5))
  await new Promise(requestAnimationFrame)
  expect([resizes(), editor.get('.popupTextareaHelper').text().length]).toEqual([1, 74])
  await textarea.trigger('compositionend')
  await expect.poll(resizes).toBe(2)
})
