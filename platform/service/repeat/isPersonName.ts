import { wordsOf } from './wordsOf'

const SURNAMES = new Set(
  '赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦尤许何吕施张孔曹严华金魏陶姜戚谢邹喻柏水窦章云苏潘葛奚范彭郎鲁韦昌马苗凤花方俞任袁柳酆鲍史唐费廉岑薛雷贺倪汤滕殷罗毕郝邬安常乐于时傅皮卞齐康伍余元卜顾孟平黄和穆萧尹姚邵湛汪祁毛禹狄米贝明臧计伏成戴谈宋茅庞熊纪舒屈项祝董梁杜阮蓝闵席季麻强贾路娄危江童颜郭梅盛林刁钟徐邱骆高夏蔡田樊胡凌霍虞万支柯昝管卢莫经房裘缪干解应宗丁宣贲邓郁单杭洪包诸左石崔吉钮龚程嵇邢滑裴陆荣翁荀羊於惠甄曲家封芮羿储靳汲邴糜松井段富巫乌焦巴弓牧隗山谷车侯宓蓬全郗班仰秋仲伊宫宁仇栾暴甘钭厉戎祖武符刘景詹束龙叶幸司韶郜黎蓟薄印宿白怀蒲邰从鄂索咸籍赖卓蔺屠蒙池乔阴胥能苍双闻莘党翟谭贡劳逄姬申扶堵冉宰郦雍郤璩桑桂濮牛寿通边扈燕冀郏浦尚农温别庄晏柴瞿阎充慕连茹习宦艾鱼容向古易慎戈廖庾终暨居衡步都耿满弘匡国文寇广禄阙东欧殳沃利蔚越夔隆师巩厍聂晁勾敖融冷訾辛阚那简饶空曾毋沙乜养鞠丰巢关蒯相查荆红游竺权逯益桓公仉督岳帅缑亢况郈有琴归海晋楚闫法汝鄢涂钦商牟佘佴伯赏墨哈谯笪年爱阳佟言福肖覃代付邸冼兰占丘仝原开来揭苑丛官训初禤逢麦招但敬危斯晓辜卿苟栗粟迟隋綦亓矫战鹿',
)
const LONG_SURNAMES =
  /^(?:欧阳|上官|司马|诸葛|夏侯|东方|皇甫|尉迟|公孙|慕容|令狐|长孙|宇文|司徒|司空|端木|独孤|南宫|轩辕|闻人|申屠|淳于|单于|太史|钟离|东郭|西门|拓跋|百里|呼延)/
/** What the dictionary calls a person, a place or something else that has a name; and 高洁, which is also an adjective. */
const NAME_TAG = /^(?:n[rsz]|a$)/
/** Posts and trades that the dictionary doesn't know as words. In a list of staff they stand beside a manager's post. */
const TRADES = new Set(['顾问', '路桥', '房建', '强电', '古建筑'])

/** Whether it ends as posts and bodies do: 计量员, 施工组; or makes a dictionary's word one: 申请人, but not 周树人. */
const isPost = (text: string) =>
  /[员岗部组队处室段省市县族]$/.test(text) || (/..[师长工人科]$/.test(text) && wordsOf(text.slice(0, -1)).length === 1)

/**
 * Whether someone can be called this: in a form, posts (安全员), duties (全面负责) and fields (手机) stand where a name
 * does. Latin names and those with "·" are known by their form.
 */
export function isPersonName(text: string): boolean {
  if (!/^\p{sc=Han}+$/u.test(text)) return true
  const hasLongSurname = LONG_SURNAMES.test(text)
  // 范徐丽泰 has two surnames
  const surnames = hasLongSurname ? '' : text.slice(0, text.length > 3 ? 2 : 1)
  if ([...surnames].some((char) => !SURNAMES.has(char)) || isPost(text) || TRADES.has(text)) return false
  const words = wordsOf(text)
  if (words.length === 1) return NAME_TAG.test(words[0].tag)
  return hasLongSurname || words.some(({ word }) => word.length === 1)
}
