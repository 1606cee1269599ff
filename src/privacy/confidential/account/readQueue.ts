import type { AccountState } from '#privacy/confidential/ConfidentialVersion.ts'

const PAGE = 64n

/** What waits in a queue, from its head on. A page that lacks entries ends the read: they would be missing in the balance. */
export async function readQueue<Entry>(
  { head, tail }: Pick<AccountState, 'head' | 'tail'>,
  readPage: (from: bigint, limit: bigint) => Promise<readonly Entry[]>,
): Promise<Entry[]> {
  const queue: Entry[] = []
  for (let from = head; from < tail; from += PAGE) {
    const limit = tail - from < PAGE ? tail - from : PAGE
    const page = await readPage(from, limit)
    if (BigInt(page.length) !== limit) throw new Error('The node gave an incomplete queue.')
    queue.push(...page)
  }
  return queue
}
