import { type Browser, chromium, type LaunchOptions } from 'playwright-core'
import { findChromium } from '../platform/desktop/chromium/findChromium.mjs'
import { IDLE_FEATURES } from '../platform/desktop/chromium/idleFeatures.ts'

/** Chromium heeds only the last such list, so ours repeats what Playwright's own turns off to steer pages reliably. */
const UNSTEERABLE_FEATURES = [
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'MediaRouter',
  'OptimizationHints',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
]

export function launchOptions(flags: string[] = []): LaunchOptions {
  const disabled = [...IDLE_FEATURES, ...UNSTEERABLE_FEATURES]
  return { executablePath: findChromium(), args: [`--disable-features=${disabled.join()}`, ...flags] }
}

/** The machine's Chromium, headless, for tests and scripts. */
export function launchChromium(flags?: string[]): Promise<Browser> {
  return chromium.launch(launchOptions(flags))
}
