/** How many times as long `mine` takes. Both run by turns, and each one's fastest counts, whatever else the machine does. */
export async function ratio(mine: () => unknown, theirs: () => unknown, turns = 15): Promise<number> {
  const best = [Infinity, Infinity] as [number, number]
  for (let turn = 0; turn < turns; turn++) {
    best[0] = Math.min(best[0], await time(mine))
    best[1] = Math.min(best[1], await time(theirs))
  }
  return best[0] / best[1]
}

async function time(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}
