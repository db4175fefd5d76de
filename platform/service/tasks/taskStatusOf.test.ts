import { expect, test } from 'vitest'
import { Status } from '../storage/StoredComparison'
import { taskStatusOf } from './taskStatusOf'

const missing = { status: Status.AWAIT_UPLOAD }
const remarked = { status: Status.AWAIT_UPLOAD, task: { id: 1, remark: '不适用' } }
const queued = { status: Status.QUEUED }
const running = { status: Status.COMPARING }
const done = { status: Status.DONE }
const failed = { status: Status.FAILED }

test.each([
  { name: 'no pairs', pairs: [], status: 1 },
  { name: 'nothing uploaded', pairs: [missing, missing], status: 1 },
  { name: 'one remarked, one missing', pairs: [remarked, missing], status: 13 },
  { name: 'missing outweighs running', pairs: [running, missing], status: 13 },
  { name: 'missing, with a failure', pairs: [failed, missing], status: 8 },
  { name: 'waiting in the queue', pairs: [queued, done, remarked], status: 2 },
  { name: 'running, with a failure', pairs: [running, failed], status: 12 },
  { name: 'all done', pairs: [done, done], status: 4 },
  { name: 'ended, with a remark', pairs: [done, remarked], status: 5 },
  { name: 'a failure outweighs a remark', pairs: [failed, remarked], status: 11 },
])('$name: $status', ({ pairs, status }) => {
  expect(taskStatusOf(pairs)).toBe(status)
})
