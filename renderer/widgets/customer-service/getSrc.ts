import Tavrelle from '@/static/loading/tavrelle-logo.png'
import avatar from './images/avatar.svg?no-inline'
import fallback from './images/default.svg?no-inline'
import empty from './images/empty.svg?no-inline'
import qrcode from './images/qrcode.svg?no-inline'

const PICTURES = new Map(Object.entries({ Tavrelle, avatar, empty, qrcode }))

/** The address of one of the widget's pictures, or of the default picture. */
export const getSrc = (name: string) => PICTURES.get(name) ?? fallback
