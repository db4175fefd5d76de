import { memoize } from 'lodash-es'
import { z } from 'zod'
import { base64Encrypt } from '@/session/base64Encrypt'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { Name } from '../base/Name'
import { Kind, NO_PARENT, Status } from '../storage/StoredComparison'
import { holds } from './holds'
import { optionalField, optionalNumber } from './optionalField'
import { PAGING, pageOf } from './pageOf'

/** A text of the query, at most as long as a name may be: it is held against every row. */
const text = optionalField(z.coerce.string().pipe(Name))
const flag = optionalField(z.coerce.string().transform((value) => value === 'true'))

export const ListQuery = z.object({
  ...PAGING,
  status: text,
  type: optionalNumber,
  cmp_id: optionalNumber,
  fname: text,
  uname: optionalField(z.union([Name, z.array(Name).max(1000)])),
  start: optionalNumber,
  end: optionalNumber,
  search: text,
  origin_id: text,
  feedback: text,
  exclude_cmp_ids: text,
  parent: optionalNumber,
  /** A project of the repeat check. */
  container_id: optionalNumber,
  container_type: text,
  order_by: text,
  desc: flag,
  compressed_folder: flag,
  sse: flag,
})
export type ListQuery = z.infer<typeof ListQuery>

const STATUS_BY_NAME: Record<string, number | undefined> = {
  wait_upload: Status.AWAIT_UPLOAD,
  wait_pair: Status.AWAIT_MATCHED,
  waiting: Status.QUEUED,
  comparing: Status.COMPARING,
  done: Status.DONE,
  failed: Status.FAILED,
}

function isNamed({ id, name, name1, name2 }: CompareRecord, { fname, search }: ListQuery): boolean {
  return (
    (fname === undefined || holds(fname, name, name1, name2)) &&
    (search === undefined || holds(search, name, name1, name2) || String(id) === search.trim())
  )
}

/** The rows that a search by name finds: a folder also by a document inside it, and a pair also by its folder's name. */
function foundByName(rows: readonly CompareRecord[], query: ListQuery): CompareRecord[] {
  const named = rows.filter((row) => isNamed(row, query))
  const ids = new Set(named.map(({ id }) => id))
  const parents = new Set(named.map(({ parent }) => parent))
  return rows.filter(({ id, parent = NO_PARENT }) => ids.has(id) || parents.has(id) || ids.has(parent))
}

/** The rows that a search by number finds: a folder also by a comparison inside it. */
function foundByNumber(rows: readonly CompareRecord[], { cmp_id }: ListQuery): readonly CompareRecord[] {
  if (cmp_id === undefined) return rows
  const folder = rows.find(({ id }) => id === cmp_id)?.parent
  return rows.filter(({ id }) => id === cmp_id || id === folder)
}

function matches(row: CompareRecord, query: ListQuery): boolean {
  const { status, type, start, end, origin_id } = query
  const uploaded = row.upload_at ?? 0
  return (
    row.parent === (query.parent ?? query.container_id ?? NO_PARENT) &&
    row.type !== Kind.PROJECT &&
    // there is no common container
    query.container_type === undefined &&
    (status === undefined || row.status === STATUS_BY_NAME[status]) &&
    // the kind is that of the top-level row: a batch consists of single comparisons
    (type === undefined || row.parent !== NO_PARENT || row.type === type) &&
    (origin_id === undefined ||
      [row.origin_id, row.nickname].some((name) => name && base64Encrypt(name) === origin_id)) &&
    (start === undefined || uploaded >= start) &&
    (end === undefined || uploaded <= end) &&
    !query.exclude_cmp_ids?.split(',').includes(String(row.id))
  )
}

function byField(field: string) {
  return (a: CompareRecord, b: CompareRecord): number => {
    const [x, y] = [a, b].map((row): unknown => Reflect.get(row, field))
    const order =
      typeof x === 'string' || typeof y === 'string'
        ? String(x ?? '').localeCompare(String(y ?? ''), 'zh')
        : Number(x ?? -1) - Number(y ?? -1)
    return order || a.id - b.id
  }
}

/** Takes the rows of the users that the query names. Each owner is held against the names once, not for every row. */
function ownerFilter({ uname = [] }: ListQuery) {
  const names = [uname].flat()
  const isWanted = ({ nickname, username }: CompareRecord) => names.some((name) => holds(name, nickname, username))
  return names.length === 0 ? () => true : memoize(isWanted, ({ uid }) => uid)
}

/** The page of rows that a list asks for. Unless it names an order: newest first, a project's pairs as they were made. */
export function selectRows(rows: readonly CompareRecord[], query: ListQuery) {
  const found = foundByName(foundByNumber(rows, query), query)
    .filter((row) => matches(row, query))
    .filter(ownerFilter(query))
    .sort(byField(query.order_by ?? 'id'))
  if (query.desc ?? !(query.order_by || query.container_id)) found.reverse()
  return pageOf(found, query)
}
