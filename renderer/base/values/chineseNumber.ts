/** Matches a number in Chinese characters, also as banks, Taiwan and Japan write it. Only before a unit 参 is a figure. */
export const CHINESE_NUMBER =
  '(?:[零〇一二三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖拾佰仟萬億貳參陸壱弐]|参(?=[拾百千万萬]))+'
