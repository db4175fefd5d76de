/** The outcome of one cross-check pairing. */
export const RECHECK_CMP_TYPE = { UN_MATCH: -1, EQUAL: 1, CONFLICT: 2 } as const

const KINDS = {
  recheckCompanyInfo: { key: 'recheck-company-info', title: '投标公司上下审查' },
  biddingMember: { key: 'bidding-member', title: '投标成员交叉审查' },
  accreditInfo: { key: 'accredit-info', title: '授权代表交叉审查' },
  companyInfo: { key: 'company-info', title: '投标公司交叉审查' },
}

/** The cross-checks of bid documents. Their titles are terms of the trade and stay untranslated. */
export const RECHECK_TYPE_INFO = {
  ...KINDS,
  all: { key: Object.values(KINDS).map(({ key }) => key), title: '所有审查类型' },
}

/** The kinds that hold the left document against the right. */
export const LEFT_RIGHT_CHECK_KEYS = [KINDS.biddingMember.key, KINDS.accreditInfo.key, KINDS.companyInfo.key]
