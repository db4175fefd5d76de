import 'element-plus/dist/index.css'
import { DocManager } from '@engine/index'
import { makePdf } from '@tests/fixtures/makePdf'
import { strToU8, zipSync } from 'fflate'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { checkWordFileSuffixValid, getDocumentInfo, useValidateFiles, validateFiles } from '.'

const pdf = async (name: string, more = {}) => new File([await makePdf({ pages: ['text'], ...more })], name)
const zip = (name: string, entry: string, text: string) => new File([zipSync({ [entry]: strToU8(text) }).slice()], name)
const damaged = new File(['%PDF-1.7 and then nothing'], 'damaged.PDF')

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  return () => vi.restoreAllMocks()
})

test('the probe names damaged and protected PDFs and leaves other types alone', async () => {
  const files = [
    await pdf('sound.pdf'),
    damaged,
    new File(['x'], 'a.docx'),
    await pdf('locked.pdf', { password: 'pw' }),
  ]
  expect(await validateFiles(files)).toEqual([
    { index: 1, name: 'damaged.PDF' },
    { index: 3, name: 'locked.pdf' },
  ])
  expect(await validateFiles(files, {})).toHaveLength(1)
  expect(await validateFiles([files[0]])).toBeUndefined()
})

test('overlapping callers never have two documents open, and leave none behind', async () => {
  const steps: string[] = []
  const { loadDocument } = DocManager
  vi.spyOn(DocManager, 'loadDocument').mockImplementation(async (options) => {
    steps.push('open')
    const opened = await loadDocument(options)
    if (!opened) return undefined
    const destroy = opened.destroy.bind(opened)
    return Object.assign(opened, { destroy: () => steps.push('close') && destroy() })
  })
  const sound = await pdf('a.pdf', { author: '李雷' })
  const [, { meta }] = await Promise.all([validateFiles([damaged, sound]), getDocumentInfo(sound)])
  expect(meta?.author).toBe('李雷')
  expect(steps.join()).toBe('open,close,open,close,open,close')
})

test.each([
  { answer: '取消', marked: ['damaged.PDF'] },
  { answer: '继续比对', marked: [] },
])('answering $answer marks $marked', async ({ answer, marked }) => {
  const checks = useValidateFiles()
  const asking = checks.validateFilesConfirm([await pdf('a.pdf'), damaged])
  await page.getByRole('button', { name: answer }).click()
  expect(await asking).toHaveLength(1)
  checks.removeErrorTip(1)
  expect(checks.showFileErrorTipIndexArr.value).toEqual([])
  expect(checks.showFileErrorTipNameArr.value).toEqual(marked)
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('a Word file is known by its core properties', async () => {
  const core = `<?xml version="1.0"?><cp:coreProperties xmlns:cp="c" xmlns:dc="d"><dc:creator>韩梅梅</dc:creator>
    <dc:modified type="W3CDTF">2024-03-05T09:00:00+08:00</dc:modified></cp:coreProperties>`
  expect(await getDocumentInfo(zip('a.docx', 'docProps/core.xml', core))).toEqual({
    meta: { author: '韩梅梅', created: '', modified: '2024-03-05 01:00:00' },
  })
  for (const renamed of [
    await pdf('a.docx'),
    zip('b.docx', 'other.xml', core),
    zip('c.docx', 'docProps/core.xml', '<a/>'),
  ]) {
    await expect(checkWordFileSuffixValid(renamed)).rejects.toThrow('文档格式与扩展名不一致')
  }
  await checkWordFileSuffixValid(await pdf('old.doc'))
  expect(await getDocumentInfo(new File(['x'], 'a.txt'))).toEqual({})
})
