const NAME_CHAR = String.raw`\p{sc=Han}A-Za-z\d（）()·`
const OTHER_FORMS = '集团|事务所|研究院|研究所|设计院|合作社|中心|银行|厂|[（(](?:有限|普通|特殊普通)合伙[）)]'

/** A label: what stands behind it, or below it, is the bank where somebody has an account. */
export const ACCOUNT = '开户银?行'

const RELATIONS = '全资|控股|参股|关联方?|合营|联营|合资|独资|兄弟|同一|下属|上级|投标|总|分|子|母|孙'

/**
 * A legal form without a name before it: a form to fill in leaves that blank, and a list has columns that tell how a
 * company is related (全资子公司, 关联银行) or where its account is (开户银行).
 */
const FORM_ALONE = [
  String.raw`(?:[（(]?(?:集团|股份|有限|责任|${RELATIONS})[）)]?\n?)+公\n?司`,
  String.raw`\p{sc=Han}{0,6}(?:${ACCOUNT}|关联银行)`,
  String.raw`Co(?:mpany)?\b[., ]*(?:Ltd|Limited)`,
].join('|')

const ANY_FORM = [
  String.raw`[${NAME_CHAR}\n]{2,40}?公\n?司(?:[${NAME_CHAR}]{1,10}分公司)?`,
  `[${NAME_CHAR}]{2,40}(?:${OTHER_FORMS})`,
  String.raw`[A-Z][\w&.,' -]{1,80}? (?:Ltd|Limited|Inc|LLC|GmbH|Corporation)\b\.?`,
].join('|')

/** A pattern for a company's name, known by its legal form. One that ends in 公司 may go on in the next line. */
export const COMPANY_NAME = `(?!${FORM_ALONE})(?:${ANY_FORM})`
