import { PrintService } from './PrintService'

interface PrintServiceMaker {
  supportsPrinting: boolean
  createPrintService(...parts: ConstructorParameters<typeof PrintService>): PrintService
}

/** Shared by all viewers of the page; `instance` is null until the first of them binds it. */
export const printServiceFactory: { instance: PrintServiceMaker | null } = { instance: null }

export function bindPrintServiceFactory() {
  printServiceFactory.instance = {
    supportsPrinting: typeof window.print === 'function',
    createPrintService: (...parts) => new PrintService(...parts),
  }
}
