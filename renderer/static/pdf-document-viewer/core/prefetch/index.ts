export { JsonPrefetchStrategy, type PageDataRanges, type PageDataSource } from './JsonPrefetchStrategy'
export { PrefetchStrategy, PrefetchStrategyBase } from './PrefetchStrategyBase'
