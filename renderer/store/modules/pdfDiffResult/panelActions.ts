/*
 * Loads the texts, outlines and comments that go with an open comparison and commits them to the
 * module's state. Each action starts its request and hands the promise to the shared `loads`
 * counter under a key, and the commit sits in the callback that gets the answer. Loads with the
 * same key compete, so the key decides which older answer a newer request replaces.
 * `RESET_DIFF_RESULT` resets the same counter, which keeps answers to earlier requests out of the
 * fresh state.
 */
import { fetchDiffContexts, fetchSyllabus } from '@/session/api/compareResults'
import { getFileAllComment } from '@/session/api/fileComments'
import { getSharedContexts, getSharedSyllabus } from '@/session/api/shares'
import type { DiffContexts } from '@/session/protocol/DiffContext'
import type { CompareId, DiffId, Side } from '@/session/protocol/DiffRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import { keepShownLevels } from '@/session/protocol/SyllabusItem'
import type { ApiEnvelope, Query } from '@/session/request/types'
import { fetchDemoSyllabus } from '../demoData'
import { formatterFileComments } from '../formatterFileComments'
import { requireCompareId } from '../requireCompareId'
import { sharePasswordParams } from '../shareModule'
import { type Context, loads } from './state'

interface SyllabusRequest {
  /**
   * Names the outline's entry in `state.syllabus` as well as the file to ask for.
   */
  fileId: number
  /** The open comparison when absent. */
  compareId?: CompareId
  /**
   * Sent only with an ordinary request; with a `shareKey` the share's password parameters go out
   * instead.
   */
  params?: Query
  /** Given on a shared result. */
  shareKey?: string
}

/**
 * The `null` key lets several loads add up instead of replacing one another. The cache is read
 * inside the callback, when the answer is there, so texts that arrived in the meantime are merged
 * and not lost.
 */
async function loadContexts({ state, commit }: Context, request: Promise<ApiEnvelope<DiffContexts>>): Promise<void> {
  await loads.load(null, request, ({ data }) => commit('SET_CACHE_CONTEXTS', { ...state.cacheContexts, ...data }))
}

async function fetchThreads(fileId: number): Promise<FileComment[]> {
  return formatterFileComments((await getFileAllComment(fileId)).data ?? [])
}

/**
 * The key holds the side and not the file, so a newer load for the left replaces an older one for
 * the left and leaves the right alone.
 */
async function loadThreads({ commit }: Context, seat: Side, threads: Promise<FileComment[]>): Promise<void> {
  await loads.load(`comments ${seat}`, threads, (data) => commit('SET_CURRENT_FILE_COMMENTS', { seat, data }))
}

/** Each side counts as a load of its own, since either can be reloaded alone meanwhile. */
async function loadBothSides(context: Context, left: Promise<FileComment[]>, right: Promise<FileComment[]>) {
  // Neither side is committed before both requests have succeeded. If one fails, both loads fail
  // and the comments already shown stay.
  const both = Promise.all([left, right])
  const whenBoth = (threads: Promise<FileComment[]>) => both.then(() => threads)
  await Promise.all([loadThreads(context, 'left', whenBoth(left)), loadThreads(context, 'right', whenBoth(right))])
}

/** What the panels beside the documents show: the differences' texts, the outlines and the comments. */
export const panelActions = {
  fetchContexts: (context: Context, { compareId, diffIds }: { compareId: CompareId; diffIds: DiffId[] }) =>
    loadContexts(context, fetchDiffContexts(compareId, diffIds)),

  fetchSharedContexts(context: Context, { shareKey, diffIds }: { shareKey: string; diffIds: DiffId[] }) {
    const body = { diff_ids: diffIds, ...sharePasswordParams(context.rootState.shareModule) }
    return loadContexts(context, getSharedContexts(shareKey, body))
  },

  async getSyllabus({ state, commit, rootState }: Context, { compareId, fileId, params, shareKey }: SyllabusRequest) {
    // A `shareKey` takes precedence over `compareId`. The open comparison is required only when
    // neither is given.
    const request = shareKey
      ? getSharedSyllabus(shareKey, fileId, sharePasswordParams(rootState.shareModule))
      : fetchSyllabus(compareId ?? requireCompareId(state.compareDetail), fileId, params)
    // With the file id in the key, the outlines of files 21 and 22 can load side by side without
    // one displacing the other.
    await loads.load(`syllabus ${fileId}`, request, ({ data }) =>
      commit('SET_SYLLABUS', { fileId, data: keepShownLevels(data.syllabus) }),
    )
  },

  async getDemoSyllabus({ commit }: Context) {
    await loads.load('demo syllabus', fetchDemoSyllabus(), (files) => {
      for (const { fileId, res } of files) commit('SET_SYLLABUS', { fileId, data: keepShownLevels(res.data.syllabus) })
    })
  },

  getFilesComments: (context: Context, [leftFileId, rightFileId]: readonly [number, number]) =>
    loadBothSides(context, fetchThreads(leftFileId), fetchThreads(rightFileId)),

  getSameFilesComments(context: Context, fileId: number) {
    // One request serves both sides, which then hold the very same array.
    const threads = fetchThreads(fileId)
    return loadBothSides(context, threads, threads)
  },

  updateCurrentFileComments: (context: Context, { fileId, seat }: { fileId: number; seat: Side }) =>
    loadThreads(context, seat, fetchThreads(fileId)),
}
