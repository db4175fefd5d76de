const WORKBOOKS = ['.xlsx', '.xls']

/** What a baseline can be while related parties are checked. */
export const RELATED_PARTY_TYPES = ['.pdf', ...WORKBOOKS]

/** The types that a baseline may have, written like the configured ones: ".pdf,.docx". A workbook lists related parties. */
export function baselineFileAccepts(configText: string, relatedPartyOn: boolean): string {
  const types = configText
    .split(',')
    .map((type) => type.trim().toLowerCase())
    .filter(Boolean)
    .map((type) => (type.startsWith('.') ? type : `.${type}`))
  if (relatedPartyOn)
    return types.filter((type) => RELATED_PARTY_TYPES.includes(type)).join() || RELATED_PARTY_TYPES.join()
  return types.filter((type) => !WORKBOOKS.includes(type)).join() || configText
}
