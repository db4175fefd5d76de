import { fetchUnlessStalled } from './ranges/fetchUnlessStalled'

/** By page index. The server has straightened a page whose `rotate` is not 0, and has an image of it. */
export type ServerPageInfo = ({ rotate?: number } | null | undefined)[]

/** The pages of a document as its server knows them. */
export class DocumentServerClient {
  readonly #base: string
  readonly #query: string

  /** `apiDocId` is the document's id, the doclet's id and optionally the doclet's type, joined by ":". */
  constructor(apiDocId: string, apiPrefix = '') {
    const [documentId, , docletType = 'prospectus'] = apiDocId.split(':')
    this.#base = `${apiPrefix}/documents/${encodeURIComponent(documentId)}`
    this.#query = `?doclet_type=${encodeURIComponent(docletType)}`
  }

  async getPageInfo(): Promise<{ data?: ServerPageInfo }> {
    const response = await this.fetch(`${this.#base}/page-info${this.#query}`)
    return response.json()
  }

  pageImageURL({ page, width }: { page: number; width: number }): string {
    return `${this.#base}/pages/${page}/image/${width}.png${this.#query}`
  }

  async fetch(address: string): Promise<Response> {
    const response = await fetchUnlessStalled(address)
    if (!response.ok) throw new Error(response.statusText)
    return response
  }
}
