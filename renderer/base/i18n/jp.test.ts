import { readdirSync, readFileSync } from 'node:fs'
import { join, sep } from 'node:path'
import { ROOT } from '@scripts/paths'
import { expect, test } from 'vitest'
import { jp } from './index'

const catalogue = new Map(Object.entries(jp))

/** The screens that are Chinese as a whole in every build. */
const CHINESE_SCREENS = [
  'administration/companies/',
  'administration/public-edition/SambroUser',
  'administration/public-edition/UserList.vue',
  'repeat-check/key-elements/',
  'results/checking/',
  'upload/conversion/',
  'widgets/',
]

/** Files with tables of keys, which are looked up where they are shown. */
const TABLES_OF_KEYS = [
  'administration/public-edition/agreementList.ts',
  'base/notices/notification.ts',
  'comparison/identification/blockTypes.ts',
  'results/sharing/shareSettings.ts',
  'results/test-datasets/',
  'results/toolbar/DiffTypeTip.vue',
  'results/type-filter/filterOptions.ts',
  'results/type-filter/getCheckErrorMessage.ts',
  'shell/WindowToolbar.vue',
  'store/differenceTypes/',
  'upload/slots/acceptFolder.ts',
]

const COMMENT = /\/\*.*?\*\/|<!--.*?-->|(?<!:)\/\/[^\n]*/gs
const LOOKED_UP = /\bt\(\s*'([^']+)'/g
/** A call of `t` up to the end of its first literal, which may be the fallback of an expression. */
const LOOKUP = /\bt\([^')]*'[^']+'/g

const pages = join(ROOT, 'renderer')
const sources = readdirSync(pages, { recursive: true, encoding: 'utf8' })
  .map((path) => path.replaceAll(sep, '/'))
  .filter((path) => /(?<!\.test)\.(ts|vue)$/.test(path) && !path.startsWith('static/'))
  .map((path) => ({ path, code: readFileSync(join(pages, path), 'utf8').replace(COMMENT, '') }))

test('every text that is looked up has its Japanese entry', () => {
  const keys = sources.flatMap(({ code }) => [...code.matchAll(LOOKED_UP)].map(([, key]) => key))
  expect(keys).toContain('开始查重')
  expect(keys.filter((key) => !catalogue.has(key))).toEqual([])
})

test('no text that has a translation is shown without being looked up', () => {
  const isTranslated = (text: string) => (catalogue.get(text) ?? text) !== text
  const forgotten = sources
    .filter(({ path }) => ![...CHINESE_SCREENS, ...TABLES_OF_KEYS].some((start) => path.startsWith(start)))
    .flatMap(({ path, code }) => {
      const texts = code.replace(LOOKUP, '').split(/['"`<>\n]|\{\{|\}\}/)
      return texts.filter((text) => isTranslated(text.trim())).map((text) => `${path}: ${text.trim()}`)
    })
  expect(forgotten).toEqual([])
})
