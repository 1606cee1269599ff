// Thieves make addresses with a known one's beginning and end and pay dust from them, so that they stand in the history
// where the right one is looked for.

import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { groupBy } from '#lib/groupBy.ts'

const FIRST = 6
/** No more than a list shows: what reads the same there is easily mixed up. Names often end alike. */
const lastOf = (address: string) => (address.includes('.') ? 6 : 4)

/** What two addresses share that read the same in a list. Nothing for one that is too short to compare. */
function readsAs(address: string): string | undefined {
  if (address.length < 2 * FIRST) return undefined
  return `${address.length} ${address.slice(0, FIRST)} ${address.slice(-lastOf(address))}`
}

/** Finds the other address that one is easily taken for. */
export function lookalikesOf(known: readonly string[]): (address: string) => string | undefined {
  const alike = groupBy(known.map(normalizeRecipient), readsAs)
  return (address) => {
    const wanted = normalizeRecipient(address)
    const reads = readsAs(wanted)
    return reads === undefined ? undefined : alike.get(reads)?.find((one) => one !== wanted)
  }
}
