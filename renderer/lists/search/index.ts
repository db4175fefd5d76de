export { fillSearchParamsFromURL } from './fillSearchParamsFromURL'
export { default as MultiSelect } from './MultiSelect.vue'
export { default as ProjectSearchFilter } from './ProjectSearchFilter.vue'
export * from './searchOptions'
