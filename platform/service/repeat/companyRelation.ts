import { RECHECK_CMP_TYPE } from '@/session/api/recheckTypes'
import type { CompanyRelation } from '@/session/api/similarity'
import type { RepeatResult } from './RepeatChecker'

/** The two bidders, joined by a person whom both name; else why there is no such chain. */
export function companyRelation({
  bidders: [left, right],
  review,
}: Pick<RepeatResult, 'bidders' | 'review'>): CompanyRelation | string {
  if (!left || !right) return '未能从两份文档中都读到投标人名称，无法判断关联关系'
  const shared = review.correlations.find(
    ({ type, cmp_type }) => type !== 'company-info' && cmp_type === RECHECK_CMP_TYPE.EQUAL,
  )
  if (!shared?.left_item || !shared.right_item)
    return '两家投标人的法定代表人、授权代表、项目经理（负责人）和技术负责人中未发现相同的人员。联系人等其他人员和扫描页不在检查之内；本地服务没有企业信息库，也不能查询股权等其他关联关系'
  return {
    path: {
      nodes: [left, shared.left_item.text, right].map((name) => ({ name })),
      links: [
        { direction: '1', desc: shared.left_item.label },
        { direction: '0', desc: shared.right_item.label },
      ],
    },
  }
}
