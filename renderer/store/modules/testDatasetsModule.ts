/*
 * Holds the list of test data sets and, beside it, the detail and data of the one that is open. An
 * action starts its request and hands it to a load counter, which commits the answer unless it
 * came too late; the caller gets the same data back. RESET_DETAIL empties the open data set and
 * leaves the list alone.
 */
import { LoadCounter } from '@/base/timing/LoadCounter'
import {
  fetchTestDatasetData,
  fetchTestDatasetDetail,
  fetchTestDatasets,
  type TestDataset,
  type TestDatasetData,
  type TestDatasetDetail,
} from '@/session/api/testDatasets'
import type { Id, Paged, Query } from '@/session/request/types'
import type { ModuleContext } from '../ModuleContext'

interface TestDatasetsState {
  list: TestDataset[]
  total: number
  detail: TestDatasetDetail
  datasetData: TestDatasetData
}

const getters = {
  testDatasetList: ({ list }: TestDatasetsState) => list,
  testDatasetTotal: ({ total }: TestDatasetsState) => total,
  testDatasetDetail: ({ detail }: TestDatasetsState) => detail,
  testDatasetData: ({ datasetData }: TestDatasetsState) => datasetData,
}

// Apart, because leaving a data set must not drop the list that is being loaded in its place.
const listLoads = new LoadCounter()
/**
 * Detail and data are loaded under separate keys of one counter, so a single reset covers both.
 */
const detailLoads = new LoadCounter()

const mutations = {
  // A missing page, or one without items or total, falls back to an empty list and 0, so nothing
  // of a former answer remains.
  SET_LIST(state: TestDatasetsState, page?: Partial<Paged<TestDataset>> | null) {
    state.list = page?.items ?? []
    state.total = page?.total ?? 0
  },
  SET_DETAIL(state: TestDatasetsState, detail?: TestDatasetDetail | null) {
    state.detail = detail ?? {}
  },
  SET_DATASET_DATA(state: TestDatasetsState, data?: TestDatasetData | null) {
    state.datasetData = data ?? {}
  },
  // The counter is reset along with the fields, because an answer still on its way would otherwise
  // fill the emptied data set again.
  RESET_DETAIL(state: TestDatasetsState) {
    detailLoads.reset()
    state.detail = {}
    state.datasetData = {}
  },
}

type Context = ModuleContext<TestDatasetsState, typeof mutations>

// Each resolves with nothing when its answer came too late to be stored.
const actions = {
  async getList({ commit }: Context, params?: Query) {
    const request = fetchTestDatasets(params)
    return (await listLoads.load('list', request, ({ data }) => commit('SET_LIST', data)))?.data
  },
  async getDetail({ commit }: Context, datasetId: Id) {
    const request = fetchTestDatasetDetail(datasetId)
    return (await detailLoads.load('detail', request, ({ data }) => commit('SET_DETAIL', data)))?.data
  },
  async getDatasetData({ commit }: Context, datasetId: Id) {
    const request = fetchTestDatasetData(datasetId)
    return (await detailLoads.load('data', request, ({ data }) => commit('SET_DATASET_DATA', data)))?.data
  },
}

export const testDatasetsModule = {
  namespaced: true,
  state: (): TestDatasetsState => ({ list: [], total: 0, detail: {}, datasetData: {} }),
  getters,
  mutations,
  actions,
}
