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

const mutations = {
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
  RESET_DETAIL(state: TestDatasetsState) {
    state.detail = {}
    state.datasetData = {}
  },
}

type Context = ModuleContext<TestDatasetsState, typeof mutations>

const actions = {
  async getList({ commit }: Context, params?: Query) {
    const { data } = await fetchTestDatasets(params)
    commit('SET_LIST', data)
    return data
  },
  async getDetail({ commit }: Context, datasetId: Id) {
    const { data } = await fetchTestDatasetDetail(datasetId)
    commit('SET_DETAIL', data)
    return data
  },
  async getDatasetData({ commit }: Context, datasetId: Id) {
    const { data } = await fetchTestDatasetData(datasetId)
    commit('SET_DATASET_DATA', data)
    return data
  },
}

export const testDatasetsModule = {
  namespaced: true,
  state: (): TestDatasetsState => ({ list: [], total: 0, detail: {}, datasetData: {} }),
  getters,
  mutations,
  actions,
}
