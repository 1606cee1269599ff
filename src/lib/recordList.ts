import { kvStore } from './kvStore.ts'

/** A list of records under one key of the store, newest first. Each change is one step that no other tab can cut into. */
export interface RecordList<Item> {
  /** Rejects when the list can't be read: that is not an empty list. */
  read: () => Promise<readonly Item[]>
  /** Puts the item in place of the one with its id, else first. */
  save: (item: Item) => Promise<void>
  /** Puts the item first, unless its id is there already. */
  add: (item: Item) => Promise<void>
  /** Nothing happens when the id is gone. */
  patch: (id: string, change: (item: Item) => Item) => Promise<void>
  /** Any other change, as `(items) => items.filter(…)`. */
  change: (change: (items: readonly Item[]) => readonly Item[]) => Promise<void>
}

export interface RecordListOptions<Item> {
  key: string
  /** What goes beyond it falls off at the old end. */
  keep: number
  /** Settled items fall off before any other, the oldest first. */
  isSettled?: (item: Item) => boolean
  idOf: (item: Item) => string
  /** What it refuses isn't shown, and stays in the store for the version that wrote it. */
  isItem: (value: unknown) => value is Item
}

export function recordList<Item>(options: RecordListOptions<Item>): RecordList<Item> {
  const { key, idOf, isItem } = options
  const change: RecordList<Item>['change'] = async (next) => {
    await kvStore.update(key, (stored) => {
      const all = listOf(stored, key)
      return [...capped(next(all.filter(isItem)), options), ...all.filter((value) => !isItem(value))]
    })
  }
  const has = (items: readonly Item[], id: string) => items.some((item) => idOf(item) === id)
  const patch: RecordList<Item>['patch'] = (id, edit) =>
    change((items) => items.map((item) => (idOf(item) === id ? edit(item) : item)))

  return {
    read: async () => listOf(await kvStore.get(key), key).filter(isItem),
    change,
    patch,
    add: (item) => change((items) => (has(items, idOf(item)) ? items : [item, ...items])),
    save: (item) =>
      change((items) =>
        has(items, idOf(item))
          ? items.map((old) => (idOf(old) === idOf(item) ? item : old))
          : [item, ...items],
      ),
  }
}

function capped<Item>(items: readonly Item[], { keep, isSettled }: RecordListOptions<Item>): readonly Item[] {
  const over = items.length - keep
  if (over <= 0) return items
  const dropped = new Set(isSettled ? items.slice(1).filter(isSettled).slice(-over) : [])
  return items.filter((item) => !dropped.has(item)).slice(0, keep)
}

function listOf(stored: unknown, key: string): readonly unknown[] {
  if (stored === undefined || stored === null) return []
  if (!Array.isArray(stored)) throw new TypeError(`The stored list "${key}" can't be read.`)
  return stored
}
