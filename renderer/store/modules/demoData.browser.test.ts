/*
 * Loads the demo through the store's own actions with the desktop setting on, then checks that the
 * parts fit together: differences have a box, types have a text, and the syllabus covers the same
 * file ids as the files' record.
 */
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { createAppStore } from '../store'
import { getPDFDocumentURL } from './demoData'

test('the shipped demo loads without a server or a bridge, in the desktop build too', async () => {
  setBuildSettings({ APP_IS_DESKTOP: 'true' })
  const store = createAppStore()
  await store.dispatch('pdfDiffResultModule/getDemoCompareInfo')
  await store.dispatch('pdfDiffResultModule/getDemoDiffResult')
  await store.dispatch('pdfDiffResultModule/getDemoSyllabus')

  const { diffResult, diffTypes, filesInfo, syllabus } = store.state.pdfDiffResultModule
  expect(diffResult.length).toBeGreaterThan(10)
  expect(diffResult.filter((item) => !item.leftFirstBox && !item.rightFirstBox)).toEqual([])
  expect(diffTypes.filter(({ text }) => !text)).toEqual([])
  expect(Object.keys(syllabus)).toEqual(Object.keys(filesInfo))
  // fetch also resolves for an error status such as 404, so the body's PDF signature is what
  // proves the document exists.
  for (const address of getPDFDocumentURL()) expect(await (await fetch(address)).text()).toMatch(/^%PDF/)
})
