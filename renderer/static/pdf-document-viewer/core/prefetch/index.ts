export { JsonPrefetchStrategy, type PageDataRanges, type PageDataSource } from './JsonPrefetchStrategy'
export { PrefetchStrategyBase } from './PrefetchStrategyBase'
