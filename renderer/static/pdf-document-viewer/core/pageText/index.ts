export { type CharInfo, type EachCharInfo, repairSpaceRect } from './charInfos'
