import { computed, onScopeDispose, reactive, shallowRef, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { randomUuid } from '@/base/values/randomUuid'
import { type SearchHit, searchDocument } from '@/session/api/compareResults'
import { searchSharedDocument } from '@/session/api/shares'
import { showFailure } from '@/session/errors/showFailure'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { mergeCharBoxes } from '../identification/outlines'
import { ANNOTATION_SUB_TYPES } from './annotationTypes'
import { nearestHit } from './nearestHit'
import { centreOn } from './pageLayout'
import type { ComparedDocument } from './useComparedDocument'

export interface SearchedDocument {
  viewer: ComparedDocument
  compareId: CompareId
  fileId: number
}

interface SearchResultItem extends SearchHit {
  id: string
}

const { searchAnnotationSubType: SEARCH } = ANNOTATION_SUB_TYPES

const noConditions = () => ({ word: '', whole_word: false, case_sensitive: false, isShowAll: false })

/** Has the server search one document, marks the hits and brings the current one into view. */
export function useDocumentSearch(source: Readonly<SearchedDocument>, onScrolled: () => void) {
  const { viewer } = source
  const searchConditions = reactive(noConditions())
  /** What was found. Absent before a search, which is not the same as a search without hits. */
  const hits = shallowRef<readonly SearchResultItem[]>()
  const isSearching = shallowRef(false)
  const currentIndex = shallowRef(-1)
  const currentHit = computed(() => hits.value?.[currentIndex.value])
  const searches = new LoadCounter(useLifetime())
  /** Going to a difference ends it: pages drawn for that difference must not take the view back to the hit. */
  let isFollowingHit = false

  viewer.useOverlay({
    onMarksRemoved: markAgain,
    onPageRendered(page) {
      markPage(page)
      if (isFollowingHit && currentHit.value?.page === page) centre(currentHit.value)
    },
  })
  onScopeDispose(
    EventBus.on('reset-document-viewer-tools-box', () => {
      isFollowingHit = false
    }),
  )

  watch([() => source.compareId, () => source.fileId], () => {
    forgetHits()
    Object.assign(searchConditions, noConditions())
  })
  watch([() => searchConditions.whole_word, () => searchConditions.case_sensitive], search)
  watch(() => searchConditions.isShowAll, markAgain)

  function forgetHits() {
    searches.reset()
    isSearching.value = false
    hits.value = undefined
    currentIndex.value = -1
    removeMarks()
  }

  function askServer() {
    const { isShowAll: _, ...conditions } = searchConditions
    const { shareKey } = store.state.shareModule
    if (!shareKey) return searchDocument(source.compareId, source.fileId, conditions)
    const password = store.getters['shareModule/sharePasswordParams']
    return searchSharedDocument(shareKey, source.fileId, { ...password, ...conditions })
  }

  async function search() {
    // when the search fails, too, the last word's count must not stand under this one
    forgetHits()
    if (!searchConditions.word) return
    isSearching.value = true
    try {
      await searches.load('hits', askServer(), ({ data }) => {
        isSearching.value = false
        hits.value = data.map((hit) => ({ ...hit, id: randomUuid() }))
        goToHit(nearestHit(data, viewer.currentPageNumber.value - 1))
        if (searchConditions.isShowAll) markAgain()
      })
    } catch (failure) {
      isSearching.value = false
      showFailure(failure)
    }
  }

  function goToHit(index: number) {
    const hit = hits.value?.[index]
    if (!hit) return
    const before = currentHit.value
    currentIndex.value = index
    isFollowingHit = true
    if (!searchConditions.isShowAll) removeMarks()
    else if (before) viewer.opened.value?.app.getAnnotationById(before.id)?.removeClass('current-hit')
    mark(hit)
    centre(hit)
  }

  function centre({ page, chars }: SearchHit) {
    const [app, outline] = [viewer.opened.value?.app, mergeCharBoxes(chars)]
    if (!app || outline.length === 0) return
    centreOn(app, { page, outline })
    onScrolled()
  }

  function mark(hit: SearchResultItem) {
    const element = viewer.opened.value?.marks.highlight(hit, SEARCH)
    element?.container.classList.toggle('current-hit', hit === currentHit.value)
  }

  function markPage(page: number) {
    const shown = searchConditions.isShowAll ? hits.value : [currentHit.value]
    for (const hit of shown ?? []) if (hit?.page === page) mark(hit)
  }

  function removeMarks() {
    viewer.opened.value?.app.removeAnnotationByType(SEARCH)
  }

  function markAgain() {
    removeMarks()
    for (const page of viewer.getRenderedPages()) markPage(page)
  }

  return { searchConditions, isSearching, hits, currentIndex, search, goToHit }
}
