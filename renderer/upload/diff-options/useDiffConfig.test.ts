import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import { useDiffConfig } from './useDiffConfig'

function diffConfigOf(edition: string, config: ServerConfig = {}) {
  setBuildSettings({ APP_DIST: edition })
  connectTestSession({ config })
  return useDiffConfig()
}

const TEXT = 'punctuations case chapt_numbers chapter_title'

test.each([
  ['SAMBRO', {}, 'punctuations case diff_on_toc_page'],
  ['ORBEL', {}, `${TEXT} diff_on_toc_page fontStyle`],
  ['NORU', {}, `header_footer ${TEXT} diff_on_toc_page catalog_level`],
  ['ZOLTRA', {}, `header_footer ${TEXT} diff_on_toc_page arabic_numeral catalog_level fontStyle`],
  ['ZOLTRA', { ignore_catalog_level: true }, `header_footer ${TEXT} arabic_numeral diff_on_toc_page fontStyle`],
])('%s with %o offers %s', (edition, config, fields) => {
  const { ocrConfig } = diffConfigOf(edition, config)
  expect(ocrConfig.value.map(({ field }) => field.replace('ignore_', '')).join(' ')).toBe(fields)
})

test('an option that the server has fixed is never checked and never sent', () => {
  const { getDefaultRecompareConfig, formatterRecompareConfig } = diffConfigOf('RUMIK', { ignore_header_footer: true })
  const values = getDefaultRecompareConfig(true)
  expect(values.ignore_header_footer).toBe(true)
  const sent = formatterRecompareConfig(values)
  expect(sent).toMatchObject({ ignore_case: false, fontname: 'simsun', fontstyle: 'bold' })
  expect(sent).not.toHaveProperty('ignore_header_footer')
})

test('stored settings come back as they were, and what they lack is ignored', () => {
  const { getDefaultRecompareConfig, mergeConfig, formatterRecompareConfig } = diffConfigOf('ORBEL')
  const values = getDefaultRecompareConfig()
  mergeConfig(values, { ignore_punctuations: false, fontname: 'kaiti', use_rs_quenvar: true })
  expect(formatterRecompareConfig({ ...values, file_type: 'contract' })).toEqual({
    ignore_punctuations: false,
    ignore_case: true,
    ignore_chapt_numbers: true,
    ignore_chapter_title: true,
    ignore_diff_on_toc_page: true,
    fontname: 'kaiti',
    fontstyle: '',
    file_type: 'contract',
  })
})
