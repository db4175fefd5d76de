/*
 * Shows administrators what waits and lets them reorder it. A queue item becomes one row, built
 * from the comparison that the item's id names, with its pairs listed beneath unless it is a plain
 * pair. Reordering hands the queue nothing but ids, in the order of the body.
 */
import { Router } from 'express'
import { pick } from 'lodash-es'
import { z } from 'zod'
import type { QueuedCompare } from '@/session/api/compareQueue'
import { answer } from '../http/answer'
import { requireAdmin } from '../http/requireUser'
import type { QueueItem } from '../queue/ComparisonQueue'
import type { ServiceContext } from '../ServiceContext'
import { isProject, Kind, type StoredComparison } from '../storage/StoredComparison'

/** The order that is asked for. Everything that waits is a stored comparison, so the id alone names an item. */
const Order = z.array(z.object({ id: z.int() }))

const toQueuedPair = (pair: StoredComparison) => pick(pair, 'id', 'name1', 'name2', 'created_utc', 'type')

/** The queue, for administrators to see and reorder. Must stand before the calls of `/compares/:id`. */
export function queueCalls({ queue, accounts, tasks }: ServiceContext): Router {
  function toQueued(head: StoredComparison, { pairs }: QueueItem): QueuedCompare {
    const item = {
      ...toQueuedPair(head),
      user_compare_id: head.id,
      origin_id: accounts.find(head.uid)?.profile.origin_id,
    }
    // Has to come before the checks of the kind, which would otherwise label a task's comparison
    // by its kind and lose the project and run names.
    if (head.task) {
      const [project_name, run_name] = tasks.namesOf(head.task.id)
      return { ...item, cmp_type: 'task', project_name, run_name, cmp_list: pairs.map(toQueuedPair) }
    }
    if (head.type === Kind.PAIR) return { ...item, cmp_type: 'normal' }
    // Plain pairs have returned above, so what is not a project is shown as a folder.
    const cmp_type = isProject(head) ? 'similarity' : 'folder'
    return { ...item, cmp_type, name: head.name, cmp_list: pairs.map(toQueuedPair) }
  }

  return Router()
    .get('/compares/waiting', requireAdmin, (_request, response) => {
      const { access } = response.locals
      answer(
        response,
        queue.waiting().map((item) => toQueued(access.comparison(item.id), item)),
      )
    })
    .put('/compares/adjust-priority', requireAdmin, ({ body }, response) => {
      // One id that is not an integer fails the whole list before the queue is touched.
      queue.reorder(Order.parse(body).map(({ id }) => id))
      answer(response)
    })
}
