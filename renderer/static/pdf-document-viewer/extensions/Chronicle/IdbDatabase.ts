import { type IDBPCursorWithValue, type IDBPDatabase, type IDBPObjectStore, openDB } from 'idb'

export interface StoreDefinition {
  storeName: string
  options?: IDBObjectStoreParameters
  indexes: { name: string; keyPath: string | string[]; options?: IDBIndexParameters }[]
}

type Store = IDBPObjectStore<unknown, [string], string, 'readwrite'>

/** One store, whose keys are numbers, in one transaction. That ends as soon as its user waits for anything else. */
export class IdbStoreAction<Value extends object> {
  constructor(readonly store: Store) {}

  async add(value: Value, key?: number): Promise<number> {
    return Number(await this.store.add(value, key))
  }

  /** Inserts or replaces. */
  async update(value: Value, key: number): Promise<number> {
    return Number(await this.store.put(value, key))
  }

  async getFirstOne(): Promise<(Value & { id: number }) | null> {
    return withKey(await this.store.openCursor())
  }

  async getLastOne(): Promise<(Value & { id: number }) | null> {
    return withKey(await this.store.openCursor(null, 'prev'))
  }

  count(): Promise<number> {
    return this.store.count()
  }
}

function withKey(cursor: Pick<IDBPCursorWithValue, 'key' | 'value'> | null) {
  return cursor && { ...cursor.value, id: Number(cursor.key) }
}

/** A database of the browser's whose stores hold records of one kind. It is opened at once. */
export class IdbDatabase<Value extends object> {
  readonly #opened: Promise<IDBPDatabase>

  constructor(
    readonly name: string,
    readonly version = 1,
    stores: readonly StoreDefinition[] = [],
  ) {
    this.#opened = open(name, version, stores)
    // Whoever asks for a store hears of the failure.
    this.#opened.catch(() => {})
  }

  /** Each call begins a transaction of its own. */
  async getIDBStoreAction(storeName: string): Promise<IdbStoreAction<Value>> {
    const { store, done } = (await this.#opened).transaction(storeName, 'readwrite')
    // The request that fails rejects too.
    done.catch(() => {})
    return new IdbStoreAction(store)
  }
}

async function open(name: string, version: number, stores: readonly StoreDefinition[]): Promise<IDBPDatabase> {
  function upgrade(database: IDBPDatabase) {
    for (const { storeName, options, indexes } of stores) {
      if (database.objectStoreNames.contains(storeName)) continue
      const store = database.createObjectStore(storeName, options)
      for (const index of indexes) store.createIndex(index.name, index.keyPath, index.options)
    }
  }
  try {
    return await openDB(name, version, { upgrade })
  } catch (cause) {
    throw new Error('Error loading database', { cause })
  }
}
