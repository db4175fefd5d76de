import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from '@scripts/paths'
import { PAGE_DESIGNS } from '@tests/fixtures/pageDesigns'
import { expectChangesInPrint } from '@tests/harness/expectChangesInPrint'
import { test } from 'vitest'

const TEXT = {
  paragraphs: readFileSync(join(ROOT, 'node_modules/pdfjs-dist/LICENSE'), 'utf8')
    .split(/\n\s*\n/)
    .map((text) => text.trim().replace(/\s+/g, ' '))
    // an address cannot be broken, and would run out of its column
    .filter((text) => text && !text.includes('://')),
  inserted:
    'Neither party may assign its rights under these terms without the prior written consent of the other, except to a successor of its whole business.',
  fee: (amount: string) => ` The fee is ${amount} euros.`,
}

test.each(Object.entries(PAGE_DESIGNS))(
  'a long English text set with %s: a paragraph inserted early and four changed amounts are found',
  (_, design) => expectChangesInPrint(TEXT, design),
)
