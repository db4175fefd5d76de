import { ChronicleApi, type TokenGetter } from './ChronicleApi'
import type { DocId } from './HistoryData'
import { IdbDatabase, type StoreDefinition } from './IdbDatabase'
import type { UserAction } from './UserAction'

const USER_ACTIONS: StoreDefinition = {
  storeName: 'userActions',
  options: { autoIncrement: true },
  indexes: [
    { name: 'doc_id', keyPath: 'doc_id' },
    { name: 'page', keyPath: 'page' },
    { name: 'action', keyPath: 'action' },
    { name: 'doc_page', keyPath: ['doc_id', 'page'] },
    { name: 'doc_action', keyPath: ['doc_id', 'action'] },
  ],
}

/** Keeps each action in the browser, and then sends it under the key that it got there. */
export class UserActionStore {
  readonly apis: ChronicleApi
  readonly idb = new IdbDatabase<UserAction>('chronicle', 1, [USER_ACTIONS])

  constructor(
    readonly docId: DocId,
    getToken: TokenGetter,
  ) {
    this.apis = new ChronicleApi(getToken)
  }

  async add(record: UserAction): Promise<void> {
    const id = await (await this.idb.getIDBStoreAction(USER_ACTIONS.storeName)).add(record)
    await this.apis.saveUserAction({ id, ...record })
  }
}
