/*
 * Reads the demo comparison from static files under the page's own path. The record and the
 * syllabuses come in the API's envelope, whereas the differences are a bare list. The two
 * documents are given as addresses only, left before right, for the caller to load.
 */
import { getPathname } from '@/session/getPathname'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { DiffListElement } from '@/session/protocol/DiffRecord'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'
import type { ApiEnvelope } from '@/session/request/types'
import { webHttp } from '@/session/request/webHttp'

// The demo comparison ships with the pages, so even the desktop build reads it with the browser's client.

const DEMO_FILE_IDS = [649, 650]

const demoFolder = () => `${getPathname()}static/data/demo`

const fetchDemoFile = <Body>(name: string) => webHttp<Body>({ baseURL: demoFolder(), url: `/${name}` })

export function fetchDemoInfo() {
  return fetchDemoFile<ApiEnvelope<CompareInfo>>('info')
}

export function fetchDemoData() {
  return fetchDemoFile<DiffListElement[]>('data')
}

export function fetchDemoSyllabus() {
  // File 649 gets syllabus1 and file 650 gets syllabus2, by position. The result keeps that order,
  // and one failed file rejects the whole call.
  return Promise.all(
    DEMO_FILE_IDS.map(async (fileId, index) => ({
      fileId,
      res: await fetchDemoFile<ApiEnvelope<{ syllabus: SyllabusItem[] }>>(`syllabus${index + 1}`),
    })),
  )
}

export function getPDFDocumentURL(): [left: string, right: string] {
  return [`${demoFolder()}/pdf1`, `${demoFolder()}/pdf2`]
}
