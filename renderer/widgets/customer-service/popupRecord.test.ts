import { expect, test } from 'vitest'
import { choosePopup } from './popupRecord'

const listed = [30, 20, 10].map((strapi_id, index) => ({
  id: strapi_id / 10,
  strapi_id,
  title: '',
  announcement_type: '',
  start_time: 0,
  is_expired: index === 0,
}))

test.each([
  { name: 'no record: the newest in effect', record: null, popup: 2, ids: '20' },
  { name: 'seen, by an id held as text', record: '{"userId":"7","ids":"20,10"}', popup: undefined, ids: '20,10' },
  { name: 'expired and unlisted ids are dropped', record: '{"userId":7,"ids":"30,10,5"}', popup: 2, ids: '20,10' },
  { name: "another user's record", record: '{"userId":8,"ids":"20,10"}', popup: 2, ids: '20' },
  { name: 'a damaged record', record: '{"userId', popup: 2, ids: '20' },
])('$name', ({ record, popup, ids }) => {
  const choice = choosePopup(listed, { id: 7 }, record)
  expect(choice?.popup?.id).toBe(popup)
  expect(JSON.parse(choice?.record ?? '')).toEqual({ userId: 7, ids })
})
