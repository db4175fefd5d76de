import { DefaultExternalServices } from './library/chrome/DefaultExternalServices'
import { L10n } from './library/chrome/L10n'
import { Preferences } from './library/chrome/Preferences'
import { SandboxScripting } from './library/chrome/SandboxScripting'
import { DownloadManager } from './library/viewerComponents'

/** Makes the services of a viewer. One class serves the page; every call gives a new object. */
export class ViewerExternalServices extends DefaultExternalServices {
  static createDownloadManager() {
    return new DownloadManager()
  }

  static createPreferences() {
    return new Preferences()
  }

  static createL10n({ locale = 'en-US' }: { locale?: string }) {
    return new L10n(locale)
  }

  static createScripting({ sandboxBundleSrc, wasmUrl }: { sandboxBundleSrc: string; wasmUrl: string }) {
    return new SandboxScripting(sandboxBundleSrc, wasmUrl)
  }
}
