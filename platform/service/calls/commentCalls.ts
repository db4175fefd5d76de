import { type Response, Router } from 'express'
import { z } from 'zod'
import type { CommentContent, FileComment } from '@/session/protocol/FileComment'
import { ApiError } from '../http/ApiError'
import { answer } from '../http/answer'
import { asPdf } from '../office/documentFormat'
import type { ServiceContext } from '../ServiceContext'
import { fileId, nowInSeconds } from '../storage/StoredComparison'

const Text = z.string().min(1)
const Boxes = z.array(
  z.object({ page: z.int().min(0), box: z.tuple([z.number(), z.number(), z.number(), z.number()]) }),
)

const nextId = (taken: { id: number }[]) => Math.max(0, ...taken.map(({ id }) => id)) + 1

function byId<Entry extends { id: number }>(entries: Entry[], id: string): Entry {
  const entry = entries.find((entry) => entry.id === Number(id))
  if (!entry) throw new ApiError(404, '批注不存在')
  return entry
}

export function commentCalls({ comparisons }: ServiceContext): Router {
  /** Lets `change` work on a copy of a file's threads, then stores it. A thread without content goes. */
  function edit(id: string, response: Response, change: (threads: FileComment[]) => void) {
    const { comparison, file } = asPdf(response.locals.access.file(id, 'change'))
    const threads = structuredClone(comparison.comments?.[file] ?? [])
    change(threads)
    const kept = threads.filter(({ content }) => content.length > 0)
    comparisons.update(comparison, { comments: { ...comparison.comments, [file]: kept } })
    return answer(response)
  }

  function newContent(
    { locals: { access } }: Response,
    id: string,
    threads: FileComment[],
    threadId: number,
    text: unknown,
  ): CommentContent {
    const { comparison, file } = access.file(id)
    const now = nowInSeconds()
    return {
      id: nextId(threads.flatMap(({ content }) => content)),
      ufid: fileId(comparison.id, file),
      comment_id: threadId,
      cmp_id: comparison.id,
      uid: access.account.id,
      uname: access.account.profile.user_name ?? '',
      text: Text.parse(text),
      created_utc: now,
      updated_utc: now,
    }
  }

  return Router()
    .get('/pdf/:file/comment', ({ params }, response) => {
      const { comparison, file } = response.locals.access.file(params.file)
      return answer(response, comparison.comments?.[file] ?? [])
    })
    .post('/pdf/:file/comment', ({ params, body }, response) =>
      edit(params.file, response, (threads) => {
        const id = nextId(threads)
        threads.push({
          id,
          boxes: Boxes.parse(body.boxes),
          content: [newContent(response, params.file, threads, id, body.text)],
        })
      }),
    )
    .post('/pdf/:file/comment/:thread', ({ params, body }, response) =>
      edit(params.file, response, (threads) => {
        const thread = byId(threads, params.thread)
        thread.content.push(newContent(response, params.file, threads, thread.id, body.text))
      }),
    )
    .put('/pdf/:file/comment/:thread/content/:content', ({ params, body }, response) =>
      edit(params.file, response, (threads) => {
        const content = byId(byId(threads, params.thread).content, params.content)
        Object.assign(content, { text: Text.parse(body.text), updated_utc: nowInSeconds() })
      }),
    )
    .delete('/pdf/:file/comment/:thread/content/:content', ({ params }, response) =>
      edit(params.file, response, (threads) => {
        const { content } = byId(threads, params.thread)
        content.splice(content.indexOf(byId(content, params.content)), 1)
      }),
    )
}
