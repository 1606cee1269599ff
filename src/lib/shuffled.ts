/** The list in a random order that nobody can guess. */
export function shuffled<Item>(items: readonly Item[]): Item[] {
  const order = [...items]
  const picks = crypto.getRandomValues(new Uint32Array(order.length))
  for (let last = order.length - 1; last > 0; last -= 1) {
    const picked = (picks[last] ?? 0) % (last + 1)
    const moved = order[last] as Item
    order[last] = order[picked] as Item
    order[picked] = moved
  }
  return order
}
