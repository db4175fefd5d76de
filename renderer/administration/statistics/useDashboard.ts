import { onScopeDispose, reactive, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { updateSearchParams } from '@/lists/searchQuery'
import type { ListOrder } from '@/lists/table/ListColumn'
import { fetchDashboardStatistics, fetchDashboardSummary } from '@/session/api/dashboard'
import { isEdition } from '@/session/edition'
import { showFailure } from '@/session/errors/showFailure'
import { saveFileAnswer } from '@/session/saveFileAnswer'
import { store } from '@/store/store'
import type { TableRow } from './dashboardColumns'
import { type DashboardSearch, getDeafultSearchParams, isByTime, queryParams, statisticsBody } from './dashboardQuery'

function report(error: unknown): string {
  const message = showFailure(error)
  console.error('The statistics could not be loaded:', message)
  return message
}

/** The statistics page's search, and the summary and the table that it selects. */
export function useDashboard() {
  const router = useRouter()
  const searchParams = reactive(getDeafultSearchParams(useRoute().query))
  const statisticsOrderBy = shallowRef<ListOrder>({})
  const summary = shallowRef<Record<string, number | null>>({})
  const rows = shallowRef<TableRow[]>([])
  const total = shallowRef(0)
  /** Why the table is empty, when it is for a failure. */
  const failure = shallowRef('')
  const isLoading = shallowRef(false)
  const isExporting = shallowRef(false)
  const loads = new LoadCounter(useLifetime())

  const body = () => statisticsBody(searchParams, statisticsOrderBy.value)

  function getDashboardSummary() {
    return loads.load('summary', fetchDashboardSummary(queryParams(searchParams)), ({ data }) => {
      summary.value = { ...summary.value, ...data }
    })
  }

  async function getDashboardStatistics() {
    try {
      await loads.load('table', fetchDashboardStatistics(body()), ({ data }) => {
        rows.value = data.items.map((row, id) => ({ ...row, id }))
        total.value = data.total
        failure.value = ''
      })
    } catch (error) {
      rows.value = []
      total.value = 0
      failure.value = report(error)
    }
  }

  async function getDashboardData({ getCompanyUsers = false } = {}) {
    updateSearchParams({ ...searchParams }, router)
    isLoading.value = true
    rows.value = []
    const answers = Promise.all([
      getDashboardStatistics(),
      isByTime(searchParams.statisticsType) && getDashboardSummary().catch(report),
      getCompanyUsers && store.dispatch('dashboardModule/getCompanyUserList').catch(report),
    ])
    await loads.load('page', answers, () => {
      isLoading.value = false
    })
  }

  function search(change: Partial<DashboardSearch> = {}) {
    Object.assign(searchParams, change)
    getDashboardData()
  }

  function sortUserUsageTable(order: ListOrder) {
    statisticsOrderBy.value = order
    getDashboardStatistics()
  }

  async function exportExcel() {
    isExporting.value = true
    await saveFileAnswer(fetchDashboardStatistics({ ...body(), export_excel: true }, true))
    isExporting.value = false
  }

  onScopeDispose(() => store.dispatch('dashboardModule/resetORBELCompanyData'))
  getDashboardData({ getCompanyUsers: isEdition('ORBEL') })

  return reactive({
    searchParams,
    statisticsOrderBy,
    summary,
    rows,
    total,
    failure,
    isLoading,
    isExporting,
    search,
    sortUserUsageTable,
    exportExcel,
  })
}
