/** The reads that succeeded, in order. When none did, it rejects: an outage is not an empty list. */
export async function readableOnes<Value>(reads: readonly Promise<Value>[]): Promise<Value[]> {
  const settled = await Promise.allSettled(reads)
  const values = settled.flatMap((read) => (read.status === 'fulfilled' ? [read.value] : []))
  return values.length > 0 ? values : Promise.all(reads)
}
