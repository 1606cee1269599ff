import { joinSentences } from '#app/i18n/joinSentences.ts'
import { activeChain } from '#chains/activeChain.ts'
import { dips } from '#chains/evm/monadKeeps.ts'
import { balanceOrNull } from '#chains/evm/replacement.ts'
import { readDelegation } from '#chains/sponsor/delegation.ts'
import { GASLESS_CHAIN, gaslessStatus } from '#chains/sponsor/gaslessStatus.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { feeT } from './texts.ts'

const PATIENCE_MS = 3000

/** What the first payment at ZELVAR's cost does to an account that holds MON. Nothing where nobody says in time. */
export const setUpNote = (address: string, coinsPaid = 0n): Promise<string | undefined> =>
  withTimeout(readNote(address as Hex, coinsPaid), PATIENCE_MS)

async function readNote(address: Hex, value: bigint): Promise<string | undefined> {
  const chain = activeChain(GASLESS_CHAIN)
  const [sponsor, delegation, coins, paysSelf] = await Promise.all([
    gaslessStatus(chain.id),
    readDelegation(chain, address),
    balanceOrNull(chain, address),
    dips(chain, address, [{ value }]),
  ])
  if (sponsor.pays !== 'yes' || paysSelf || delegation !== 'none' || !coins) return undefined
  return joinSentences(feeT('gasless.summary.sponsored'), feeT('gasless.summary.first'))
}
