const NAME_CHAR = String.raw`\p{sc=Han}A-Za-z\d（）()·`
const OTHER_FORMS = '集团|事务所|研究院|研究所|设计院|合作社|中心|银行|厂|[（(](?:有限|普通|特殊普通)合伙[）)]'

/** A legal form with no name before it, as in a form where the name is left blank. */
const FORM_ALONE = String.raw`(?:[（(]?(?:集团|控股|股份|有限|责任|总|分|子)[）)]?\n?)+公\n?司|Co(?:mpany)?\b[., ]*(?:Ltd|Limited)`

const ANY_FORM = [
  String.raw`[${NAME_CHAR}\n]{2,40}?公\n?司(?:[${NAME_CHAR}]{1,10}分公司)?`,
  `[${NAME_CHAR}]{2,40}(?:${OTHER_FORMS})`,
  String.raw`[A-Z][\w&.,' -]{1,80}? (?:Ltd|Limited|Inc|LLC|GmbH|Corporation)\b\.?`,
].join('|')

/** A pattern for a company's name, known by its legal form. One that ends in 公司 may go on in the next line. */
export const COMPANY_NAME = `(?!${FORM_ALONE})(?:${ANY_FORM})`
