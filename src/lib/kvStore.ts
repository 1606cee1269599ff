import { withTimeout } from './withTimeout.ts'

const DATABASE = 'zelvar'

/** Only the sentence of an error in a worker reaches the page, and browsers have no common one for this. */
const FULL = 'The storage of this device is full'

/** The one durable store. Tabs and the signing worker open the same database. */
export const kvStore = createKvStore(DATABASE, 'kv')

export function createKvStore(database: string, name: string) {
  const { run, inTransaction } = transactionsOn(database, name)
  const startingWith = (beginning: string) => IDBKeyRange.bound(beginning, `${beginning}\uffff`)
  /** Runs `put`, unless the record would be a removed wallet's. */
  const owned = (store: IDBObjectStore, key: string, put: () => unknown): void => {
    if (database !== DATABASE || !removed || removed.ownerless.includes(key)) return void put()
    const wallet = store.count(removed.wallet)
    wallet.onsuccess = () => wallet.result > 0 && put()
  }
  return {
    /** Nothing when the key is absent. What comes back was written by some version of this application: check it. */
    get: (key: string): Promise<unknown> => run('readonly', (store) => store.get(key)),

    /** Every value whose key begins like this, in the order of their keys. */
    all: (beginning: string): Promise<unknown[]> =>
      run('readonly', (store) => store.getAll(startingWith(beginning))),

    keys: (beginning: string): Promise<string[]> =>
      // Nothing but texts lies between two texts.
      run('readonly', (store) => store.getAllKeys(startingWith(beginning)) as IDBRequest<string[]>),

    set: (key: string, value: unknown): Promise<string> =>
      inTransaction('readwrite', (store, keep) => {
        keep(key)
        owned(store, key, () => store.put(value, key))
      }),

    /** Fails when the key exists. */
    add: (key: string, value: unknown): Promise<string> =>
      inTransaction('readwrite', (store, keep) => {
        keep(key)
        owned(store, key, () => store.add(value, key))
      }),

    del: (key: string): Promise<undefined> => run('readwrite', (store) => store.delete(key)),

    clear: (): Promise<undefined> => run('readwrite', (store) => store.clear()),

    /** These records in the place of all others, in one transaction: where it fails, everything is as it was. */
    replaceAll: (records: Readonly<Record<string, unknown>>): Promise<undefined> =>
      run('readwrite', (store) => {
        const cleared = store.clear()
        for (const [key, value] of Object.entries(records)) store.put(value, key)
        return cleared
      }),

    /**
     * Reads, changes and writes in one transaction. `change` is synchronous; when it throws, nothing is written and its
     * error comes back.
     */
    update: <T>(key: string, change: (current: unknown) => T): Promise<T> =>
      inTransaction('readwrite', (store, keep, fail) => {
        const read = store.get(key)
        read.onsuccess = () => {
          try {
            const next = change(read.result)
            owned(store, key, () => store.put(next, key))
            keep(next)
          } catch (error) {
            fail(error)
            store.transaction.abort()
          }
        }
      }),
  }
}

/** Where the removed wallet stood, and what is written without a wallet. */
let removed: { readonly wallet: string; readonly ownerless: readonly string[] } | undefined

/**
 * To be called before a wallet's records are deleted. Work that began earlier, as a payment that waits for its block,
 * then writes nothing until a wallet stands under that key again.
 */
export function refuseLateRecords(wallet: string, ownerless: readonly string[]): void {
  removed = { wallet, ownerless }
}

/** Deletes the application's store. Always completes: another tab that holds it open delays it by `timeoutMs` at most. */
export async function deleteKvDatabase(timeoutMs?: number): Promise<void> {
  await deleteDatabase(DATABASE, timeoutMs)
}

/**
 * Deletes every other database of this origin, loaded or not. False when one stayed, or the browser doesn't say which
 * there are.
 */
export async function deleteOtherDatabases(timeoutMs?: number): Promise<boolean> {
  const all = await withTimeout((async () => indexedDB.databases())(), timeoutMs ?? 3000, undefined)
  if (!all) return false
  const names = all.flatMap(({ name }) => (name === undefined || name === DATABASE ? [] : [name]))
  return (await Promise.all(names.map((name) => deleteDatabase(name, timeoutMs)))).every(Boolean)
}

function deleteDatabase(name: string, timeoutMs = 3000): Promise<boolean> {
  const deleted = new Promise<boolean>((resolve) => {
    const deletion = indexedDB.deleteDatabase(name)
    deletion.onsuccess = () => resolve(true)
    deletion.onerror = () => resolve(false)
  })
  return withTimeout(deleted, timeoutMs, false)
}

type Work<T> = (store: IDBObjectStore, keep: (result: T) => void, fail: (error: unknown) => void) => void

function transactionsOn(databaseName: string, storeName: string) {
  /** Completes with the kept result only when the transaction is committed, and holds no connection afterwards. */
  async function inTransaction<T>(mode: IDBTransactionMode, work: Work<T>): Promise<T> {
    const database = await open(databaseName, storeName)
    try {
      return await new Promise<T>((resolve, reject) => {
        const transaction = database.transaction(storeName, mode)
        let finish = () => reject(new Error('The store gave no answer.'))
        transaction.oncomplete = () => finish()
        // A failed request aborts its transaction and leaves its own error there.
        transaction.onabort = () => reject(failureOf(transaction, 'IndexedDB transaction aborted'))
        try {
          work(
            transaction.objectStore(storeName),
            (result) => {
              finish = () => resolve(result)
            },
            reject,
          )
        } catch (error) {
          // Without the abort, the requests made so far would be committed without the rest.
          reject(error)
          transaction.abort()
        }
      })
    } finally {
      database.close()
    }
  }

  function run<T>(mode: IDBTransactionMode, ask: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    return inTransaction(mode, (store, keep) => {
      const request = ask(store)
      request.onsuccess = () => keep(request.result)
    })
  }

  return { run, inTransaction }
}

function open(databaseName: string, storeName: string): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(databaseName, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(storeName)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(failureOf(request, 'The database cannot be opened.'))
  })
}

/** Whether a write failed because the device has no room left. */
export const isStoreFull = (error: unknown): boolean =>
  [error, (error as Error).cause].some((one) => (one as Error | undefined)?.name === 'QuotaExceededError')

function failureOf({ error }: IDBTransaction | IDBRequest, otherwise: string): Error {
  if (error?.name === 'QuotaExceededError') return new Error(FULL, { cause: error })
  return error ?? new Error(otherwise)
}
