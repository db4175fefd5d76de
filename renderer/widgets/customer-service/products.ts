import { outsideLinks } from '@/session/api/outsideLinks'

/** The numbers by which the CRM service knows the `source` of orders, help documents and announcements. */
export const SOURCE_PRODUCT: Partial<Record<string, number>> = { WEBSITE: 1, TAVRELLE_PERSONAL: 3, TAVRELLE_ORBEL: 8 }

export const SOURCE_PRODUCT_MAP: Partial<Record<number, string>> = {
  1: '官网',
  3: 'Tavrelle 个人版',
  8: 'Tavrelle 企业版',
}

export const SOURCE_PRODUCT_ARRAY = [
  {
    text: 'Tavrelle',
    value: 8,
    title: '智能文档比对',
    desc: '智能文档比对工具，支持PDF、Word、扫描件交叉比对，超长文档极速处理，可视化呈现差异结果',
    get website() {
      return outsideLinks.OFFICIAL_LINK
    },
  },
  {
    text: '官网',
    value: 1,
    title: '产品与动态',
    desc: '了解我们的全部产品、解决方案和最新动态',
    get website() {
      return outsideLinks.OFFICIAL_LINK
    },
  },
]

/** What all editions of a product are called: the first word of an edition's name. */
export const productNameOf = (code: number) => SOURCE_PRODUCT_MAP[code]?.split(' ')[0] ?? ''

export const productOf = (code: number) => SOURCE_PRODUCT_ARRAY.find(({ text }) => text === productNameOf(code))
