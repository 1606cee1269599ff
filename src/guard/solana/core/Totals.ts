/** Running sums by key, in order of first appearance. */
export class Totals<Key> extends Map<Key, bigint> {
  of(key: Key): bigint {
    return this.get(key) ?? 0n
  }

  /** Returns the key's new total. */
  add(key: Key, amount: bigint): bigint {
    return this.set(key, this.of(key) + amount).of(key)
  }
}
