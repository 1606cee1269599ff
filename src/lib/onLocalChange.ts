/** Calls `then` whenever another tab has written or removed this key of local storage. Returns the function that ends it. */
export function onLocalChange(key: string, then: () => void): () => void {
  const hear = (event: Event) => {
    // Null means that everything was removed.
    const changed = (event as StorageEvent).key
    if (changed === key || changed === null) then()
  }
  // Workers and tests without a page have none.
  globalThis.addEventListener?.('storage', hear)
  return () => globalThis.removeEventListener?.('storage', hear)
}
