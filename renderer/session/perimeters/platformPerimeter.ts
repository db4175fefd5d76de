import { isEdition } from '../edition'
import { isDesktop } from '../isDesktop'

/** Which edition this build is, and where it runs. */
export const platformPerimeter = {
  isDesktop,
  /** A customer's own installation in a browser, as opposed to the maker's services and the desktop client. */
  isCustomer: () => !isDesktop() && !isEdition('SAMBRO', 'ORBEL', 'NORU'),
  isSambro: () => isEdition('SAMBRO'),
  isOrbel: () => isEdition('ORBEL'),
  isLostra: () => isEdition('LOSTRA'),
  isNORU: () => isEdition('NORU'),
  isMiratol: () => isEdition('MIRATOL'),
  isFarnek: () => isEdition('FARNEK'),
  isKelpra: () => isEdition('KELPRA'),
  isVintor: () => isEdition('VINTOR'),
  isGronva: () => isEdition('GRONVA'),
  isYardoPem: () => isEdition('YARDO-PEM'),
  isRumik: () => isEdition('RUMIK'),
  isRumikVe: () => isEdition('RUMIK-VE'),
  isRumikPa: () => isEdition('RUMIK-PA'),
  isMurov: () => isEdition('MUROV'),
  isNembra: () => isEdition('NEMBRA'),
  isZoltra: () => isEdition('ZOLTRA'),
  isBravosin: () => isEdition('BRAVOSIN'),
  isTuskel: () => isEdition('TUSKEL'),
  isBexil: () => isEdition('BEXIL'),
  isPellim: () => isEdition('PELLIM'),
  isQirn: () => isEdition('QIRN'),
  isEldrin: () => isEdition('ELDRIN'),
  isDarvol: () => isEdition('DARVOL'),
  isKosmar: () => isEdition('KOSMAR'),
  isPavosk: () => isEdition('PAVOSK'),
  isTalvo: () => isEdition('TALVO'),
  isHulven: () => isEdition('HULVEN'),
}
