/** The reads that succeed, in their order. When none does, that is an outage and not an empty list. */
export async function allReadable<Value>(reads: readonly Promise<Value | undefined>[]): Promise<Value[]> {
  const settled = await Promise.allSettled(reads)
  const found = settled.flatMap((read) =>
    read.status === 'fulfilled' && read.value !== undefined ? [read.value] : [],
  )
  const failed = settled.find((read) => read.status === 'rejected')
  if (failed && found.length === 0) throw failed.reason
  return found
}
