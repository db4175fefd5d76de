/*
 * Joins the root module and the feature modules into one Vuex store and gives it a stricter type
 * than Vuex does. The types are derived from the module objects themselves: a module's key becomes
 * the prefix of its paths, so commit, dispatch and getters accept just the paths that exist, with
 * their payloads. State is read-only to callers and changes through mutations.
 */
import type { App, WatchOptions } from 'vue'
import { createStore } from 'vuex'
import type { RootState } from '@/session/RootState'
import { dashboardModule } from './modules/dashboardModule'
import { feedbackModule } from './modules/feedbackModule'
import { htmlDiffResultModule } from './modules/htmlDiffResultModule'
import { hybridRepeatCheckModule } from './modules/hybridRepeatCheckModule'
import { multiDiffResultModule } from './modules/multiDiffResultModule'
import { multiProjectListModule } from './modules/multiProjectListModule'
import { pdfDiffResultModule } from './modules/pdfDiffResultModule'
import { projectListModule } from './modules/projectListModule'
import { repeatCheckModule } from './modules/repeatCheckModule'
import { sambroUserManagementModule } from './modules/sambroUserManagementModule'
import { shareModule } from './modules/shareModule'
import { taskDetailModule } from './modules/taskDetailModule'
import { GRONVAModule, MIRATOLModule, tasksModule } from './modules/tasksModule'
import { testDatasetsModule } from './modules/testDatasetsModule'
import { uploadFilesModule } from './modules/uploadFilesModule'
import { ZoltraModule } from './modules/ZoltraModule'
import { rootModule } from './rootModule'
import type { Commit, Dispatch, GetterValues, ModuleStates, Paths } from './typedPaths'

/**
 * Each key is both the name of the module's state and the prefix of its paths, so renaming one
 * changes every path written with it. The types take the prefix from the key alone; at run time
 * Vuex adds it only for a module that is marked as namespaced.
 */
const modules = {
  projectListModule,
  multiProjectListModule,
  uploadFilesModule,
  repeatCheckModule,
  pdfDiffResultModule,
  multiDiffResultModule,
  htmlDiffResultModule,
  hybridRepeatCheckModule,
  sambroUserManagementModule,
  dashboardModule,
  feedbackModule,
  tasksModule,
  shareModule,
  testDatasetsModule,
  GRONVAModule,
  MIRATOLModule,
  taskDetailModule,
  ZoltraModule,
}

type Modules = typeof modules
/**
 * Root handlers keep their bare names, such as SET_ISLOGIN, beside prefixed ones such as
 * shareModule/SET_SHARE_KEY.
 */
type Handlers<Kind extends 'getters' | 'mutations' | 'actions'> = (typeof rootModule)[Kind] & Paths<Modules, Kind>

/**
 * Read-only at the root and one level into each module; the compiler does not guard objects nested
 * deeper.
 */
type StoreState = Readonly<RootState & ModuleStates<Modules>>

export interface AppStore {
  readonly state: StoreState
  readonly getters: GetterValues<Handlers<'getters'>>
  readonly commit: Commit<Handlers<'mutations'>>
  readonly dispatch: Dispatch<Handlers<'actions'>>
  /** Gives the function that ends the watch. */
  watch<T>(read: (state: StoreState) => T, onChange: (value: T, old: T) => void, options?: WatchOptions): () => void
  install(app: App): void
}

/** A store in its initial state. The page has one, `store`; tests make their own. */
export function createAppStore(): AppStore {
  // Vuex adds the modules' states to the root state at run time, which its own types cannot express.
  return createStore({ ...rootModule, state: rootModule.state as () => StoreState, modules })
}

/**
 * Created as soon as this module is first imported, and shared by all its importers.
 */
export const store = createAppStore()
