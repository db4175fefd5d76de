/** What every list's pager starts from: `<ElPagination v-bind="paginationDefaults" … />`. */
export const paginationDefaults = {
  pageSizes: [10, 20, 50, 100],
  layout: 'total, sizes, prev, pager, next, jumper',
}
