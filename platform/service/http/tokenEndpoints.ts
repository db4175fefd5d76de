/** The calls that each key of a user's endpoint list opens. A comparison is named by its number or its uuid. */
const CALLS_BY_ENDPOINT = new Map([
  ['DiffUploadHandler.post', /^POST \/(compare|compares\/new|compare\/create-folder)$/],
  ['DiffStatusHandler.get', /^(POST \/compares|GET \/compares\/[\da-f-]+)$/],
  ['DiffDetailsHandler.get', /^GET \/compares\/[\da-f-]+\/data$/],
  ['DiffDownloadExcelHandler.get', /^GET \/compares\/[\da-f-]+\/excel$/],
  ['ShareCompareHandler.post', /^POST \/share\/[\da-f-]+$/],
  ['ShareCompareHandler.get', /^GET \/share\/[\da-f-]+$/],
  ['ShareCompareHandler.delete', /^DELETE \/share\/[\da-f-]+$/],
])

/** Whether a token with this endpoint list may make a call such as "GET /compares/1". An empty list opens all. */
export function opensCall(endpoints: readonly string[], call: string): boolean {
  return endpoints.length === 0 || endpoints.some((endpoint) => CALLS_BY_ENDPOINT.get(endpoint)?.test(call))
}
