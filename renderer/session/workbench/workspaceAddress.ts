/** What the workbench wrote into the address that it opened. Later routes do not change it. */
let query = new URLSearchParams()

/** The workbench appends its keys to the first query of the address, be that before or inside the hash. */
export function readWorkspaceAddress(): void {
  query = new URLSearchParams(location.href.split('?')[1]?.split('#')[0])
}

export const isWorkspaceWeb = () => Boolean(query.get('isWorkspaceWeb'))
export const isAggregation = () => Boolean(query.get('isAggregation'))
export const isWorkspacePage = () => isWorkspaceWeb() || isAggregation()
export const addressToken = () => query.get('wsToken')
