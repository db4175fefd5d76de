import { remove, sortBy, uniq, uniqBy } from 'lodash-es'
import { RECHECK_CMP_TYPE, RECHECK_TYPE_INFO } from '@/session/api/recheckTypes'
import type { RecheckFinding } from '@/session/protocol/RecheckFinding'
import { joinLookAlikes } from '../documents/joinLookAlikes'
import { isSameParty } from './findEmployer'
import type { KeyElement, KeyElementKind } from './readKeyElements'

/** A finding that also tells under which label each name stands. */
export interface Finding extends RecheckFinding {
  left_item?: { text: string; label: string }
  right_item?: { text: string; label: string }
}

/** What was found about a pair's key elements. No two findings have the same `index`. */
export interface Review {
  correlations: Finding[]
  recheck_relations: { left: Finding[]; right: Finding[] }
}

const TITLES: Record<KeyElementKind, string> = {
  'company-info': '投标公司',
  'accredit-info': '授权代表',
  'bidding-member': '投标成员',
}
const KINDS: readonly KeyElementKind[] = ['company-info', 'accredit-info', 'bidding-member']

/** What a name is compared by: brackets come in two widths, and 阿依古丽·买买提 is written with several dots. */
const keyOf = ({ name }: KeyElement) => joinLookAlikes(name).normalize('NFKC').toLowerCase()
const isOthers = ({ employer }: KeyElement) => employer !== undefined
const isPerson = ({ kind }: KeyElement) => kind !== 'company-info'
const describeUnmatched = ({ label, name }: KeyElement) => `${label} ${name} 在另一份文档中没有对应项`
const describeShared = (a: KeyElement, b: KeyElement) =>
  `${a.name} 出现在两份文档中（${uniq([a.label, b.label]).join('、')}）`

type Unnumbered = Omit<Finding, 'index'>

function sidesOf(left?: KeyElement, right?: KeyElement) {
  return {
    ...(left && { left_text: left.name, left_item: { text: left.name, label: left.label }, left_boxes: left.boxes }),
    ...(right && {
      right_text: right.name,
      right_item: { text: right.name, label: right.label },
      right_boxes: right.boxes,
    }),
  }
}

/** Compares two documents' elements. The comments name no side: the documents may be shown the other way round. */
function crossCheck(leftAll: readonly KeyElement[], rightAll: readonly KeyElement[]): Unnumbered[] {
  const [left, right] = [leftAll, rightAll].map((all) =>
    uniqBy(sortBy(all, isOthers), (element) => `${element.kind} ${keyOf(element)}`),
  )
  const findings: Unnumbered[] = []
  const add = (type: KeyElementKind, cmp_type: number, comment: string, ...sides: (KeyElement | undefined)[]) =>
    findings.push({ type, title: TITLES[type], cmp_type, comment, ...sidesOf(...sides) })

  /** Takes the pairs that fit out of both lists. */
  function pairUp(fit: (a: KeyElement, b: KeyElement) => boolean, found: (a: KeyElement, b: KeyElement) => void) {
    remove(left, (one) => {
      const place = right.findIndex((other) => fit(one, other))
      if (place >= 0) found(one, right.splice(place, 1)[0])
      return place >= 0
    })
  }

  // a maker's or a client's representative, whose signature both enclose, relates nobody
  const haveSameEmployer = (person: string) => {
    const [ours, theirs] = [leftAll, rightAll].map((all) =>
      all.flatMap((element) => (keyOf(element) === person && element.employer) || []),
    )
    return ours.some((one) => theirs.some((other) => isSameParty(one, other)))
  }
  const isSame = (a: KeyElement, b: KeyElement) =>
    keyOf(a) === keyOf(b) && !(isOthers(a) && isOthers(b) && haveSameEmployer(keyOf(a)))
  pairUp(
    (a, b) => a.kind === b.kind && isSame(a, b),
    (a, b) => add(a.kind, RECHECK_CMP_TYPE.EQUAL, describeShared(a, b), a, b),
  )
  // one bidder's representative is a member of the other
  pairUp(
    (a, b) => isPerson(a) && isPerson(b) && isSame(a, b),
    (a, b) => add('accredit-info', RECHECK_CMP_TYPE.EQUAL, describeShared(a, b), a, b),
  )
  for (const side of [left, right]) remove(side, isOthers)
  pairUp(
    (a, b) => a.kind === b.kind && (a.kind !== 'bidding-member' || a.label === b.label),
    (a, b) => add(a.kind, RECHECK_CMP_TYPE.CONFLICT, `${a.label}不同：${a.name}、${b.name}`, a, b),
  )
  for (const one of left) add(one.kind, RECHECK_CMP_TYPE.UN_MATCH, describeUnmatched(one), one)
  for (const one of right) add(one.kind, RECHECK_CMP_TYPE.UN_MATCH, describeUnmatched(one), undefined, one)
  return KINDS.flatMap((kind) => findings.filter(({ type }) => type === kind))
}

/** Compares each later name of a document's bidder with its first. */
function checkWithin(elements: readonly KeyElement[] = []): Unnumbered[] {
  const [first, ...later] = elements.filter(({ kind }) => kind === 'company-info')
  return later.map((element) => {
    const isSame = keyOf(element) === keyOf(first)
    return {
      type: RECHECK_TYPE_INFO.recheckCompanyInfo.key,
      title: '投标公司名称',
      cmp_type: isSame ? RECHECK_CMP_TYPE.EQUAL : RECHECK_CMP_TYPE.CONFLICT,
      comment: `与第 ${element.page + 1} 页的名称${isSame ? '一致' : '不一致'}`,
      ...sidesOf(first, element),
    }
  })
}

export function reviewKeyElements(left?: readonly KeyElement[], right?: readonly KeyElement[], idsFrom = 0): Review {
  let index = idsFrom
  const numbered = (findings: Unnumbered[]) => findings.map((finding) => ({ ...finding, index: index++ }))
  return {
    correlations: left && right ? numbered(crossCheck(left, right)) : [],
    recheck_relations: { left: numbered(checkWithin(left)), right: numbered(checkWithin(right)) },
  }
}
