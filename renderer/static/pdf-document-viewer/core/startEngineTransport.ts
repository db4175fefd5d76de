import { MessageHandler } from '../worker/MessageHandler'
import type { GlobalAppOptions } from './GlobalAppOptions'
import { RenderEngine } from './RenderEngine'
import { TormelTransport } from './TormelTransport'
import { createWorker } from './viewerUtils'

/** Starts an engine worker for one document. Gives nothing when the PDF library is to draw alone. */
export function startEngineTransport(options: GlobalAppOptions): TormelTransport | null {
  if (options.get('renderEngine') === RenderEngine.PDFJS) return null
  const workerSrc = options.get('TormelWorkerSrc')
  if (!workerSrc) throw new Error('TormelWorkerSrc is required when renderEngine is pdfium')
  return new TormelTransport(new MessageHandler('main', 'worker', createWorker(workerSrc)), options)
}
