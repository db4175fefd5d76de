import type { MessageHandler } from '../MessageHandler'
import { createRangeRequest, isSharedMemorySupported, waitForRange } from '../sharedRange'
import type { RemoteFile } from './RemoteFile'
import { readFileRangeSync } from './readFileRange'

/**
 * The bytes [start, end) for the engine, which waits for them in the middle of a call. With shared
 * memory the page owns the file's loader and the worker asks it; without, the worker loads them itself.
 */
export function requestEngineRange(
  file: RemoteFile,
  channel: MessageHandler,
  { start, end }: { start: number; end: number },
): Uint8Array {
  if (!isSharedMemorySupported()) return readFileRangeSync(file, start, end)
  const request = createRangeRequest(start, end)
  channel.send('RequestSharedRange', request)
  return waitForRange(request)
}
