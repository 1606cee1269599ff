import { parseEther } from 'viem'
import { getBalance } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { MONAD_ACCOUNT_RESERVE } from '#core/chains/gasReserve.ts'
import { readDelegation } from '#chains/sponsor/delegation.ts'
import { gaslessStatus } from '#chains/sponsor/gaslessStatus.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { AnchorPayer } from './anchorReceipt.ts'

const ENOUGH_WEI = MONAD_ACCOUNT_RESERVE + parseEther('0.05')

/** Who pays for an anchor without the person being asked, if anybody. An account is never set up for the sponsor in silence. */
export async function silentPayerFor(address: string): Promise<AnchorPayer | null> {
  try {
    const chain = activeChain('monad')
    const isSetUp = (await readDelegation(chain, address)) === 'gasless'
    const sponsor = isSetUp ? (await gaslessStatus(chain.id)).pays : 'no'
    if (sponsor === 'yes') return 'sponsored'
    // A later pass asks again.
    if (sponsor === 'unknown') return null
    const balance = await getBalance(evmClient(chain), { address: address as Hex })
    return balance > ENOUGH_WEI ? 'self' : null
  } catch {
    return null
  }
}
