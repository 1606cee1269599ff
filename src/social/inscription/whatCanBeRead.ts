/** One that can't be read is left out alone. If none can, this fails too: that isn't "none". */
export async function whatCanBeRead<Item>(reads: readonly Promise<Item | undefined>[]): Promise<Item[]> {
  const ended = await Promise.allSettled(reads)
  const failures = ended.filter((one) => one.status === 'rejected')
  if (failures[0] && failures.length === ended.length) throw failures[0].reason
  return ended.flatMap((one) => (one.status === 'fulfilled' && one.value !== undefined ? [one.value] : []))
}
