import { reactive, ref, shallowRef, watch } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { useNotices } from '../notices'
import { getBillList, getBillSource, syncBills } from './api'
import type { BillQuery, InvoiceBill } from './records'

/** The bills that the filter lets through, and which of them are selected. Every load clears the selection. */
export function useBills() {
  const { notify, notifyFailure } = useNotices()
  /** The empty text stands for all. */
  const filter = reactive<{ start_time: number; product: number | ''; status: Required<BillQuery>['status'] | '' }>({
    start_time: 0,
    product: '',
    status: 'not_apply',
  })
  const billsData = shallowRef<InvoiceBill[]>([])
  const products = shallowRef<number[]>([])
  const selectedRowIds = ref<number[]>([])
  const loading = ref(false)
  const hasFailed = ref(false)
  const loads = new LoadCounter(useLifetime())

  async function getBillsList() {
    loading.value = true
    hasFailed.value = false
    const query = { ...filter, product: filter.product || undefined, status: filter.status || undefined }
    try {
      const shown = await loads.load('bills', getBillList(query), ({ data }) => {
        billsData.value = [...data.bills]
        selectedRowIds.value = []
      })
      if (!shown) return
      getProductTypeOption().catch(console.error)
    } catch (failure) {
      hasFailed.value = true
      notifyFailure(failure, '获取订单失败！')
    }
    loading.value = false
  }

  async function getProductTypeOption() {
    products.value = [...(await getBillSource()).data.products]
  }

  async function handleSyncBills() {
    loading.value = true
    try {
      await syncBills()
    } catch (failure) {
      loading.value = false
      return notifyFailure(failure, '同步订单失败！')
    }
    notify({ type: 'success', message: '同步订单成功！' })
    await getBillsList()
  }

  watch(filter, getBillsList, { immediate: true })
  return { filter, billsData, products, selectedRowIds, loading, hasFailed, getBillsList, handleSyncBills }
}
