/*
 * Collects the document's information from separate engine calls into one object; the fields from
 * IsCollectionPresent on are constants and say nothing about the document.
 */
import type { Command } from '@engine/ExecuteContext'
import { callWithOutParams } from '../callWithOutParams'
import { readSizedUtf16 } from '../memory'
import type { DocumentMetadata } from '../results'

export function getMetadata(): Command<DocumentMetadata> {
  return ({ module, FPDF, docHandle, docPtr, docLength }) => {
    const read = (key: string) =>
      readSizedUtf16(module, (buffer, size) => FPDF.getMetaText(docHandle, key, buffer, size))
    // The engine gives the version as ten times its value: 17 becomes '1.7' and 20 becomes '2'.
    // When the call answers false, the version is an empty text.
    const versionTimesTen = callWithOutParams('int32', 1, null, module)((cell) => FPDF.getFileVersion(docHandle, cell))
    return {
      Title: read('Title'),
      Author: read('Author'),
      Subject: read('Subject'),
      Keywords: read('Keywords'),
      Creator: read('Creator'),
      Producer: read('Producer'),
      CreationDate: read('CreationDate'),
      ModDate: read('ModDate'),
      Trapped: { name: read('Trapped') },
      IsLinearized: FPDF.isLinearized(docPtr, docLength) !== 0,
      IsSignaturesPresent: FPDF.getSignatureCount(docHandle) > 0,
      IsXFAPresent: FPDF.getXfaCount(docHandle) > 0,
      PDFFormatVersion: versionTimesTen ? String(versionTimesTen[0] / 10) : '',
      IsCollectionPresent: false,
      IsAcroFormPresent: false,
      Language: null,
    }
  }
}
