import { difference, union } from 'lodash-es'
import { t } from '@/base/i18n'
import { getDisregard, updateDisregard } from '@/session/api/compareResults'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import type { RootState } from '@/session/RootState'
import { checkUser } from './checkUser'
import { requireCompareId } from './requireCompareId'

interface ShownResult {
  compareDetail: { id?: CompareId }
  ignoreDiffIds: readonly DiffId[]
}

/** What a click does: it ignores these differences, or restores them. */
export interface IgnoringChange {
  ids: readonly DiffId[]
  ignores: boolean
}

interface WaitingChange extends IgnoringChange {
  compareId: CompareId
  userId?: number
  /** When the user made the change, as `performance.now()` gives it. */
  madeAt: number
  isSaved?: boolean
}

/** The changes to save, in the order of the clicks, whatever result is shown by now. */
const waiting = new Set<WaitingChange>()
let lastSave: Promise<unknown> = Promise.resolve()

/** One page has an id from its address, as a text, where another has the number. */
const isSame = (one?: CompareId, other?: CompareId) => String(one) === String(other)

const waitingFor = (compareId?: CompareId) => [...waiting].filter((change) => isSame(change.compareId, compareId))

const withChange = (list: readonly DiffId[], { ids, ignores }: IgnoringChange) =>
  ignores ? union(list, ids) : difference(list, ids)

/** Whether the user has left that difference ignored, counting the clicks that still wait. */
export function isIgnoredByNow({ compareDetail, ignoreDiffIds }: ShownResult, id: DiffId): boolean {
  return waitingFor(compareDetail.id).reduce(withChange, ignoreDiffIds).includes(id)
}

/** Asks the server for the ignored differences. What is saved before it has answered counts as well. */
export async function fetchIgnoredDiffs(compareId: CompareId): Promise<DiffId[]> {
  const underWay = waitingFor(compareId)
  const { data } = await getDisregard(compareId)
  return underWay.filter(({ isSaved }) => isSaved).reduce(withChange, data ?? [])
}

/**
 * Saves a change of the shown result after all those made before it, also when the page has gone on meanwhile. `show`
 * gets the ignored differences if that result is still the one on screen.
 */
export async function saveIgnoredDiffs(
  { state, rootState }: { state: ShownResult; rootState: Readonly<RootState> },
  { ids, ignores }: IgnoringChange,
  show: (ids: DiffId[]) => void,
): Promise<void> {
  const compareId = requireCompareId(state.compareDetail)
  const change: WaitingChange = { ids, ignores, compareId, userId: rootState.userInfo.id, madeAt: performance.now() }
  waiting.add(change)
  const save = lastSave.then(() => send(change, rootState))
  lastSave = save.catch(() => {})
  try {
    const saved = await save
    change.isSaved = true
    if (isSame(state.compareDetail.id, compareId)) show(saved)
  } finally {
    waiting.delete(change)
  }
}

/**
 * The server takes whole lists: what another window or a colleague has ignored meanwhile stays, so that nobody's work
 * is lost.
 */
async function send(change: WaitingChange, session: Readonly<RootState>): Promise<DiffId[]> {
  const { userId, compareId, madeAt } = change
  requireUser(userId, session)
  const { data: stored } = await getDisregard(compareId)
  if (userId !== undefined && !session.csrfToken) await checkUser(userId)
  requireUser(userId, session)
  const diff_ids = withChange(stored, change)
  await updateDisregard(compareId, { diff_ids }, madeAt)
  return diff_ids
}

/** Nothing may go out in the name of whoever has signed in since. */
function requireUser(id: number | undefined, { isLogin, userInfo }: Readonly<RootState>): void {
  if (!isLogin || userInfo.id !== id) throw new Error(t('会话已过期，请重新登录'))
}
