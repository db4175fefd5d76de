import { type Response, Router } from 'express'
import { z } from 'zod'
import { ApiError } from '../base/ApiError'
import { asPdf } from '../documents/documentFormat'
import { answer } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import { FileComments } from '../storage/FileComments'
import { nowInSeconds } from '../storage/StoredComparison'

const Text = z.string().min(1)
const Boxes = z.array(
  z.object({ page: z.int().min(0), box: z.tuple([z.number(), z.number(), z.number(), z.number()]) }),
)

function byId<Entry extends { id: number }>(entries: Entry[], id: string): Entry {
  const entry = entries.find((entry) => entry.id === Number(id))
  if (!entry) throw new ApiError(404, '批注不存在')
  return entry
}

function wordsOf({ locals: { access } }: Response, text: unknown) {
  const { id: uid, profile } = access.account
  const now = nowInSeconds()
  return { uid, uname: profile.user_name ?? '', text: Text.parse(text), created_utc: now, updated_utc: now }
}

export function commentCalls({ comparisons }: ServiceContext): Router {
  const toChange = ({ locals: { access } }: Response, id: string) =>
    FileComments.of(asPdf(access.file(id, 'change')), access.comparisons(), comparisons)

  async function ownEntry(response: Response, params: Record<'file' | 'thread' | 'content', string>) {
    const comments = await toChange(response, params.file)
    const entry = byId(byId(comments.threads(), params.thread).content, params.content)
    const { access } = response.locals
    if (entry.uid !== access.account.id) throw new ApiError(409, '只能修改自己的批注')
    access.comparison(entry.cmp_id, 'change')
    return { comments, entry }
  }

  return Router()
    .get('/pdf/:file/comment', async ({ params }, response) => {
      const { access } = response.locals
      const comments = await FileComments.of(access.file(params.file), access.comparisons(), comparisons)
      return answer(response, comments.threads())
    })
    .post('/pdf/:file/comment', async ({ params, body }, response) => {
      const comments = await toChange(response, params.file)
      comments.add({ boxes: Boxes.parse(body.boxes) }, wordsOf(response, body.text))
      return answer(response)
    })
    .post('/pdf/:file/comment/:thread', async ({ params, body }, response) => {
      const comments = await toChange(response, params.file)
      comments.add(byId(comments.threads(), params.thread), wordsOf(response, body.text))
      return answer(response)
    })
    .put('/pdf/:file/comment/:thread/content/:content', async ({ params, body }, response) => {
      const { comments, entry } = await ownEntry(response, params)
      comments.replace(entry, (stored) => [{ ...stored, text: Text.parse(body.text), updated_utc: nowInSeconds() }])
      return answer(response)
    })
    .delete('/pdf/:file/comment/:thread/content/:content', async ({ params }, response) => {
      const { comments, entry } = await ownEntry(response, params)
      comments.replace(entry, () => [])
      return answer(response)
    })
}
