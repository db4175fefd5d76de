/*
 * Loads the dashboard's navigation entries and its company statistics into the store. Each load
 * awaits its request and commits only afterwards, so a failed request rejects the action and
 * leaves the state as it was. The three company fields are all derived from one answer and written
 * together, which keeps them in step.
 */
import { fetchNavList, fetchStatisticsCompanys } from '@/session/api/dashboard'
import type { Query } from '@/session/request/types'
import { fieldGetters, fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'

interface DashboardState {
  navList: unknown[]
  /** The users by company. */
  companyUserList: Map<string, string[]>
  companyList: string[]
  userList: string[]
}

const state = (): DashboardState => ({ navList: [], companyUserList: new Map(), companyList: [], userList: [] })
const set = fieldSetter<DashboardState>()

const mutations = {
  GET_NAV_LIST: set('navList'),
  SET_COMPANY_USER_LIST: set('companyUserList'),
  SET_COMPANY_LIST: set('companyList'),
  SET_USER_LIST: set('userList'),
}

type Context = ModuleContext<DashboardState, typeof mutations>

/**
 * For A with users x and y, then B with user x, the company list is A, B and the user list is x,
 * y, x: repeats stay. In the map, a company listed twice keeps only its last users.
 */
function showCompanies({ commit }: Context, companies: readonly { company: string; users: string[] }[]) {
  const names = companies.map(({ company }) => company)
  const everyone = companies.flatMap(({ users }) => users)
  commit('SET_COMPANY_LIST', names)
  commit('SET_COMPANY_USER_LIST', new Map(companies.map(({ company, users }) => [company, users])))
  commit('SET_USER_LIST', everyone)
}

const actions = {
  async getNavList({ commit }: Context, params?: Query) {
    commit('GET_NAV_LIST', (await fetchNavList(params)).data)
  },
  async getCompanyUserList(context: Context, params?: Query) {
    showCompanies(context, (await fetchStatisticsCompanys(params)).data)
  },
  // An empty list runs through the same three commits and so clears all company fields, while the
  // navigation list stays.
  resetORBELCompanyData: (context: Context) => showCompanies(context, []),
}

export const dashboardModule = { namespaced: true, state, getters: fieldGetters(state), mutations, actions }
