import { type Edition, edition } from '@/session/edition'
import { isDesktop } from '@/session/isDesktop'

const SHEETS: Partial<Record<Edition, () => Promise<unknown>>> = {
  KELPRA: () => import('@/static/themes/kelpra-custom.css'),
  NEMBRA: () => import('@/static/themes/nembra.css'),
  HULVEN: () => import('@/static/themes/hulven.css'),
  ZOLTRA: () => import('@/static/themes/zoltra-custom.css'),
  MIRATOL: () => import('@/static/themes/miratol.css'),
  TUSKEL: async () => isChromeVersionLessThan84() && import('@/static/themes/tuskel-custom.css'),
  'YARDO-PEM': () => import('@/static/themes/yardo-pem.css'),
  DARVOL: () => import('@/static/themes/darvol.css'),
}

export function isChromeVersionLessThan84(userAgent = navigator.userAgent): boolean {
  return Number(/Chrome\/(\d+)\.\d+\.\d+\.\d+/.exec(userAgent)?.[1]) < 84
}

/** Loads the edition's sheet and the desktop's in the background. The default colours are part of the base sheet. */
export function loadTheme(): void {
  const name = edition()
  const sheets = [name && SHEETS[name]?.(), isDesktop() && import('@/static/styles/desktop.css')]
  Promise.all(sheets).catch((failure) => console.error('A style sheet could not be loaded:', failure))
}
