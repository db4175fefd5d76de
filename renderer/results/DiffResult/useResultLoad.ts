import { onScopeDispose, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { store } from '@/store/store'
import { useGivenLinks } from '../useGivenLinks'
import { useNewestLoad } from '../useNewestLoad'
import { compareIdOf } from './compareIdOf'
import { isReversed } from './isReversed'
import { ResultLoad, reportFailure } from './ResultLoad'
import { demoResult, ownResult, type ResultSource, sharedResult } from './ResultSource'
import { useOneToMany } from './useOneToMany'

/** A one-to-many container without comparisons is asked for as this one, and the server says what is wrong. */
const NO_COMPARISON = -1

/** Loads the result that the address names, and anew when it names another or the user gives the tab a link. */
export function useResultLoad() {
  const route = useRoute()
  const router = useRouter()
  const oneToMany = useOneToMany()
  /** Absent between two loads, so that each is shown by a view of its own. */
  const currentLoad = shallowRef<ResultLoad>()

  const isReverse = () => isReversed(route.query)
  const addressedId = () => compareIdOf(route)

  async function findSource(): Promise<ResultSource> {
    if (route.name === 'otmDiffResult') {
      const id = await oneToMany.open(addressedId(), Number(route.query.cmpId))
      return ownResult(id ?? NO_COMPARISON, isReverse())
    }
    oneToMany.close()
    const { isDemo, shareModule } = store.state
    if (isDemo) return demoResult()
    return shareModule.shareKey ? sharedResult(shareModule.shareKey) : ownResult(addressedId(), isReverse())
  }

  function unload() {
    store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')
    currentLoad.value?.dispose()
    currentLoad.value = undefined
  }

  async function load(isLate: () => boolean) {
    const source = await findSource()
    if (isLate()) return
    currentLoad.value = new ResultLoad(source, isLate)
    await currentLoad.value.start()
  }

  /** The filter and the selection in the address belong to the file shown so far, and go with it. */
  function changeCurrentFile(position: number) {
    const cmpId = oneToMany.fileInfoOptions.value[position].id
    // the address may have named it before it had finished
    if (cmpId === Number(route.query.cmpId)) init()
    else router.replace({ query: { cmpId } })
  }

  // Comes first, since `unload` forgets the load.
  onScopeDispose(() => {
    if (currentLoad.value?.source.kind !== 'demo') store.commit('shareModule/RESET_SHARE_STATE')
  })

  const { progress, init, followReruns } = useNewestLoad({ load, unload, report: reportFailure })
  followReruns()
  watch([() => route.name, addressedId, isReverse, () => route.query.cmpId], init, { immediate: true })
  useGivenLinks(init)

  return { currentLoad, progress, init, changeCurrentFile, fileInfoOptions: oneToMany.fileInfoOptions }
}
