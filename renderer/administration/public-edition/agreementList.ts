/*
 * Puts together the user agreement as titled clauses. SAMBRO shows the fixed ones; other editions
 * put the purchase clause first and drop the last, so both come to four.
 */
import { env } from '@/base/env'
import { t } from '@/base/i18n'
import { isEdition } from '@/session/edition'

export interface Clause {
  title: string
  desc: string
}

/**
 * One numeral for each place. A fifth clause would need a fifth character here, or its title would
 * begin with "undefined".
 */
const NUMERALS = '一二三四'

const CLAUSES = {
  服务方式: '本产品以在线方式提供服务，您登录系统后即可使用；',
  用户声明与承诺: '登录后的一切操作均视为您本人的行为，请勿将账号交由第三方使用，由此产生的法律后果由您自行承担；',
  隐私保护: '未经您的同意，我们不会向任何第三方提供您的个人信息及文档信息；',
  免责声明: '您上传数据的合法性由您自行负责，本系统不承担由此产生的责任；',
}

/** The clauses of the running edition's user agreement, numbered by their place. */
export function agreementList(): Clause[] {
  const clauses = Object.entries(CLAUSES).map(([name, desc]) => ({ name, desc: t(desc) }))
  const chosen = isEdition('SAMBRO') ? clauses : [{ name: '产品购买', desc: purchaseClause() }, ...clauses.slice(0, -1)]
  // The numeral is joined on before translating, so the dictionary needs an entry for each
  // pairing: 服务方式 is "一、服务方式" in SAMBRO and "二、服务方式" elsewhere.
  return chosen.map(({ name, desc }, place) => ({ title: t(`${NUMERALS[place]}、${name}`), desc }))
}

function purchaseClause(): string {
  const contact = [env('APP_CONTACT_PHONE'), env('APP_CONTACT_EMAIL')].filter(Boolean).join('，')
  return contact
    ? t('如需购买本产品，请联系我们的商务人员：{contact}；', { contact })
    : t('如需购买本产品，请联系我们的商务人员；')
}
