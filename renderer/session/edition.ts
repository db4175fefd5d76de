import { env } from '@/base/env'

export const EDITIONS = [
  'SAMBRO',
  'ORBEL',
  'NORU',
  'LOSTRA',
  'MIRATOL',
  'FARNEK',
  'KELPRA',
  'VINTOR',
  'GRONVA',
  'YARDO-PEM',
  'RUMIK',
  'RUMIK-VE',
  'RUMIK-PA',
  'MUROV',
  'NEMBRA',
  'ZOLTRA',
  'BRAVOSIN',
  'WELDO',
  'TUSKEL',
  'BEXIL',
  'PELLIM',
  'QIRN',
  'ELDRIN',
  'DARVOL',
  'KOSMAR',
  'PAVOSK',
  'TALVO',
  'HULVEN',
] as const

export type Edition = (typeof EDITIONS)[number]

/** The edition this build was made for, or nothing when `APP_DIST` names none (letter case counts). */
export function edition(): Edition | undefined {
  const name = env('APP_DIST')
  return EDITIONS.find((known) => known === name)
}

/** Whether this build is one of the given editions. */
export function isEdition(...editions: Edition[]): boolean {
  const name = env('APP_DIST')
  return editions.some((candidate) => candidate === name)
}
