import { onScopeDispose, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { store } from '@/store/store'
import { compareIdOf } from './compareIdOf'
import { isReversed } from './isReversed'
import { ResultLoad } from './ResultLoad'
import { demoResult, ownResult, type ResultSource, sharedResult } from './ResultSource'
import { useOneToMany } from './useOneToMany'

/** A one-to-many container without comparisons is asked for as this one, and the server says what is wrong. */
const NO_COMPARISON = -1

/** Loads the result that the address names, and another one whenever the address names another. */
export function useResultLoad() {
  const route = useRoute()
  const router = useRouter()
  const oneToMany = useOneToMany()

  const load = shallowRef<ResultLoad>()
  const loadNumber = shallowRef(0)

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
    loadNumber.value++
    load.value?.dispose()
    load.value = undefined
  }

  async function init() {
    unload()
    const number = loadNumber.value
    const source = await findSource()
    if (number !== loadNumber.value) return
    load.value = new ResultLoad(source)
    await load.value.start()
  }

  /** The filter and the selection in the address belong to the file shown so far, and go with it. */
  function changeCurrentFile(position: number) {
    const cmpId = oneToMany.fileInfoOptions.value[position].id
    // the address may have named it before it had finished
    if (cmpId === Number(route.query.cmpId)) init()
    else router.replace({ query: { cmpId } })
  }

  watch([() => route.name, addressedId, isReverse, () => route.query.cmpId], init, { immediate: true })
  onScopeDispose(() => {
    if (load.value?.source.kind !== 'demo') store.commit('shareModule/RESET_SHARE_STATE')
    unload()
  })

  return { load, loadNumber, init, changeCurrentFile, fileInfoOptions: oneToMany.fileInfoOptions }
}
