import { MessageHandler } from './MessageHandler'

/** The worker's end of a channel. Images and bytes are made for the answer alone, so they are handed over. */
export class WorkerMessageHandler extends MessageHandler {
  protected override transfersOf(answer: unknown): Transferable[] {
    if (answer instanceof ImageBitmap || answer instanceof ArrayBuffer) return [answer]
    return answer instanceof Uint8Array ? [answer.buffer] : []
  }
}
