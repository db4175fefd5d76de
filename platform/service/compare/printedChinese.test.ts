import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from '@scripts/paths'
import { PAGE_DESIGNS } from '@tests/fixtures/pageDesigns'
import { expectChangesInPrint } from '@tests/harness/expectChangesInPrint'
import { test } from 'vitest'

const TEXT = {
  paragraphs: readFileSync(join(ROOT, 'scripts/demo/contract.txt'), 'utf8')
    .split('\n')
    .map((line) =>
      line
        .replace(/^[-+] /, '')
        .replace(/^#+ /, '')
        .replace(/\{(.*?)\/.*?\}/g, '$1'),
    )
    .filter((line) => /^[^|~@-]/.test(line)),
  inserted:
    '任何一方未经对方书面同意，不得将本协议项下的权利或者义务转让给第三人，但因合并、分立而发生的承继除外；受让人应当书面承诺遵守全部约定。',
  fee: (amount: string) => `费用为${amount}元。`,
}

test.each(Object.entries(PAGE_DESIGNS))(
  'a long Chinese text set with %s: a paragraph inserted early and four changed amounts are found',
  (_, design) => expectChangesInPrint(TEXT, design),
)
