export { PopupListExtension } from './PopupListExtension'
