// biome-ignore lint/complexity/noStaticOnlyClass: an application holds the class itself, and hosts derive theirs from it
export class DefaultExternalServices {
  static readonly isInAutomation: boolean = false
  static readonly supportsIntegratedFind: boolean = false
  static readonly supportsDocumentFonts: boolean = true
  static readonly supportedMouseWheelZoomModifierKeys = { ctrlKey: true, metaKey: true }

  /** A host that collects usage figures overrides this. The client collects none. */
  static reportTelemetry(_report: { type: string; [detail: string]: unknown }) {}
}
