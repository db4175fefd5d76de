/*
 * Checks whether the toolbar offers a way back, given the route's query, the page's own query and
 * how the user came.
 */
import { expect, test } from 'vitest'
import { showToolbarBack } from './showToolbarBack'

test.each<{ query?: Record<string, string>; search?: string; hasOwnWayBack: boolean; shown: boolean }>([
  { hasOwnWayBack: true, shown: true },
  { hasOwnWayBack: false, shown: false },
  { query: { backUrl: '/portal' }, hasOwnWayBack: false, shown: true },
  { query: { backUrl: '/portal', hidden_back_button: 'true' }, hasOwnWayBack: true, shown: false },
  { search: '?hidden_back_button=true', hasOwnWayBack: true, shown: false },
  { search: '?hidden_back_button=false', hasOwnWayBack: true, shown: true },
])('%j', ({ query = {}, search = '', hasOwnWayBack, shown }) => {
  // Either query can hide the button, but only with the text `true`; `false` leaves it shown.
  expect(showToolbarBack({ query, search, hasOwnWayBack })).toBe(shown)
})
