/*
 * Answers the calls that search a compared document, read a page's characters or blocks, and
 * compare two blocks picked by index. Each handler gets the comparison through the access of the
 * request and reads the stored texts through `textViews`, which first requires a result.
 */
import { type Response, Router } from 'express'
import { z } from 'zod'
import { answer } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import { charsIn, pageBlocks } from './pageBlocks'
import { textViews } from './textViews'

/**
 * A path gives the page as a string, so it is converted: '3' becomes 3, while '-1' and '1.5' are
 * refused.
 */
const Page = z.coerce.number().int().min(0)
const BlockPair = z.object({ lindex: z.int().min(0), rindex: z.int().min(0) })

/** What a finished comparison knows of its documents' text. */
export function textCalls(context: ServiceContext): Router {
  const views = (response: Response, id: string) => textViews(context, response.locals.access.comparison(id))

  return Router()
    .get('/compares/:id/files/:file/search', async ({ params, query }, response) =>
      answer(response, await views(response, params.id).search(params.file, query)),
    )
    .get('/compares/:id/files/:file/pages/:page/chars', async ({ params }, response) => {
      const text = await views(response, params.id).text(params.file)
      const page = Page.parse(params.page)
      // These blocks keep the order of the text, with headers and footers last; only the
      // prediction call sorts them for reading.
      const blocks = text.blocks.filter((block) => block.page === page)
      return answer(response, { chars: blocks.flatMap((block) => charsIn(text, block)) })
    })
    .get('/compares/:id/files/:file/pages/:page/prediction', async ({ params }, response) => {
      const text = await views(response, params.id).text(params.file)
      // All in one group: the client copies group after group, and would put a table behind the text that follows it.
      return answer(response, { blocks: pageBlocks(text, Page.parse(params.page)) })
    })
    .post('/compares/:id/elements-compare', async ({ params, body }, response) => {
      const { texts } = views(response, params.id)
      const { lindex, rindex } = BlockPair.parse(body)
      // The module is loaded at the first such call, while the texts are being read.
      const [[left, right], { compareBlocks }] = await Promise.all([texts(), import('./compareBlocks')])
      return answer(response, { result: compareBlocks(left, lindex, right, rindex) })
    })
}
