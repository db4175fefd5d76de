const LEGAL_FORM =
  /(?:集团)?(?:股份)?(?:有限(?:责任)?)?(?:公司|合伙企业)$|[\s,]+(?:Co\.?,? ?Ltd|Ltd|Limited|Inc|LLC|Corp|GmbH)\.?$/i
const BRACKETS = /[（(][^（()）]*[）)]/g

/** The places that begin a name without saying 省 or 市: the country, the provinces and the largest cities. */
const PLACES =
  `中国 北京 天津 上海 重庆 河北 山西 辽宁 吉林 黑龙江 江苏 浙江 安徽 福建 江西 山东 河南 湖北 湖南 广东 海南 四川 贵州
  云南 陕西 甘肃 青海 台湾 内蒙古 广西 西藏 宁夏 新疆 香港 澳门 深圳 广州 杭州 南京 苏州 无锡 宁波 武汉 成都 西安 长沙 郑州 合肥 济南
  青岛 福州 厦门 东莞 佛山 珠海 沈阳 大连 长春 哈尔滨 石家庄 太原 南昌 南宁 昆明 贵阳 兰州 海口`.split(/\s+/)

/** The place that a name begins with. 超市, 都市 and 城市 end in 市 without being a town. */
const PLACE = new RegExp(
  `^(?:(?:${PLACES.join('|')})(?:省|市|自治区)?)*(?:\\p{Script=Han}{2}(?<![超都城])[市县])?`,
  'u',
)

/** Short names for a company: its name without the legal form, and then without place and brackets as well. */
export function proposeShortNames(fullName: string): string[] {
  const withoutForm = fullName
    .replace(/[（(][^（()）]*[）)]$/, '')
    .replace(LEGAL_FORM, '')
    .trim()
  const core = withoutForm.replace(BRACKETS, '').replace(PLACE, '').trim()
  return [...new Set([withoutForm, core])].filter((name) => name.length >= 2 && name !== fullName)
}
