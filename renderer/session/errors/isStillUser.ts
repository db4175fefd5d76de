import { sessionState } from '../sessionLinks'

/** Whether nobody else has signed in since. The visitor of a link has no id at first, and may get one meanwhile. */
export const isStillUser = (id?: number) => id === undefined || id === sessionState().userInfo.id
