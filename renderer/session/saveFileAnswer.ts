import { downloadFileByBlob } from './downloadFileByBlob'
import { showFailure } from './errors/showFailure'
import type { FileAnswer } from './request/types'

/** Saves the file that a call answers with, or tells the user why there is none. True when it was saved. */
export async function saveFileAnswer(answer: Promise<FileAnswer>): Promise<boolean> {
  try {
    await downloadFileByBlob(await answer)
    return true
  } catch (failure) {
    showFailure(failure)
    return false
  }
}
