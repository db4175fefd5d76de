import { createCapability } from '@viewer/core/viewerUtils'
import { Index } from 'flexsearch'
import { ChronicleApi, type TokenGetter } from './ChronicleApi'
import { type DocId, type HistoryData, PageStatus } from './HistoryData'
import { IdbDatabase, type StoreDefinition } from './IdbDatabase'
import { nowInSeconds } from './nowInSeconds'

const HISTORY: StoreDefinition = {
  storeName: 'history',
  options: { autoIncrement: true },
  indexes: [
    { name: 'doc_id', keyPath: 'doc_id' },
    { name: 'status', keyPath: 'status' },
    { name: 'doc_page', keyPath: ['doc_id', 'page'] },
  ],
}

/** The pages that the user has read, in any document: kept in the browser, searchable, and corrected by a server. */
export class ReadHistory {
  readonly apis: ChronicleApi
  readonly idb = new IdbDatabase<HistoryData>('tormel_history', 1, [HISTORY])
  /** By single characters, since Chinese has no blanks between its words. */
  readonly index = new Index({ encode: (text) => [...text] })
  /** `add` and `search` wait for it, and fail with it. */
  readonly initialize = createCapability()
  /** Whether the server corrects texts. Pages are not sent to one that doesn't. */
  isCorrectEnabled = true

  constructor(
    readonly docId: DocId,
    readonly docName: string,
    getToken: TokenGetter,
  ) {
    this.apis = new ChronicleApi(getToken)
    this.#start().then(this.initialize.resolve, (cause: unknown) => {
      const reason = cause instanceof Error ? cause.message : String(cause)
      this.initialize.reject(new Error(`同步数据时发生错误，无法完成初始化: ${reason}`, { cause }))
    })
    this.initialize.promise.catch((error: unknown) => console.error('The reading history could not be started', error))
  }

  /** Records that a page, counted from 0, has been read. */
  async add(text: string, page: number): Promise<void> {
    await this.initialize.promise
    const { docId: doc_id, docName: doc_name } = this
    const record = { doc_id, doc_name, page, status: PageStatus.NOT_CORRECT, text, created_at: nowInSeconds() }
    const history = await this.#openStore()
    const known = await history.store.index('doc_page').getKey([doc_id, page])
    const id = known === undefined ? await history.add(record) : Number(known)
    if (known !== undefined) await this.apis.deleteHistory([id])
    if (this.isCorrectEnabled) {
      await this.apis.saveHistory([{ id, ...record }])
      await (await this.#openStore()).update({ ...record, status: PageStatus.CORRECTING }, id)
    }
    this.index.add(id, text)
  }

  /** At most 100 pages; the more of the query's characters a page holds, the earlier it comes. */
  async search(query: string): Promise<(HistoryData | undefined)[]> {
    await this.initialize.promise
    const keys = this.index.search(query, { suggest: true })
    const { store } = await this.#openStore()
    return Promise.all(keys.map((key) => store.get(key)))
  }

  /** Takes over the pages that the server has corrected or is correcting. */
  async syncHistoryData(): Promise<void> {
    const { items } = await this.apis.getHistory({ from_id: 0, page: 0, per_page: Number.MAX_SAFE_INTEGER })
    if (!items) throw new Error('The history server sent no list of pages')
    const history = await this.#openStore()
    const writes = items
      .filter(({ status }) => status !== PageStatus.NOT_CORRECT)
      .map(({ id, page, doc_id, created_at, status, text }) =>
        history.update({ page, doc_id, created_at, status, text }, id),
      )
    await Promise.all(writes)
  }

  async #start(): Promise<void> {
    await this.syncHistoryData()
    const { store } = await this.#openStore()
    const [records, keys] = await Promise.all([store.getAll(), store.getAllKeys()])
    for (const [position, key] of keys.entries()) this.index.add(Number(key), records[position].text)
    this.isCorrectEnabled = Boolean((await this.apis.getServerConfig()).is_correct_enabled)
  }

  #openStore() {
    return this.idb.getIDBStoreAction(HISTORY.storeName)
  }
}
