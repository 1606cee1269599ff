/** A list in local storage, for what must be there before anything asynchronous is. Whatever can't be read is empty. */
export function readLocalList(key: string): unknown[] {
  try {
    const list: unknown = JSON.parse(localStorage.getItem(key) ?? '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

/** Throws when the browser refuses. */
export function writeLocalList(key: string, list: readonly unknown[]): void {
  localStorage.setItem(key, JSON.stringify(list))
}
