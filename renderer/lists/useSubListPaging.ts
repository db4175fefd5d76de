import { reactive, shallowRef, toRefs } from 'vue'
import { initPaginationInfo, setPaginationInfo } from '@/store/modules/paginationCache'
import type { ListOrder } from './table/ListColumn'

/** The page and the order of the list inside an open row. Its page size is remembered, and every change loads. */
export function useSubListPaging(rowId: number, load: () => void) {
  const pageSizeKey = `folder-list-${rowId}`
  const pager = reactive({ page: 1, size: 10 })
  initPaginationInfo(pageSizeKey, pager)
  const orderBy = shallowRef<ListOrder>({})
  /** Page and order together, so that a failed load can put both back. */
  const selection = reactive({ ...toRefs(pager), orderBy })

  function sortChange(order: ListOrder) {
    orderBy.value = order
    load()
  }

  function pageChange(page: number) {
    pager.page = page
    load()
  }

  function sizeChange(size: number) {
    pager.size = size
    setPaginationInfo(pageSizeKey, pager)
    pageChange(1)
  }

  return { pager, orderBy, selection, sortChange, pageChange, sizeChange }
}
