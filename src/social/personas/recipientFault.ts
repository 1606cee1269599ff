import type { Hex } from 'viem'
import { getCode } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { pqRecipientFault } from '#pq/core/pqRecipient.ts'

/** How EIP-7702 marks the code of an account that has a key. */
const BORROWED_CODE = '0xef0100'

/**
 * What speaks against giving a persona's money to an address. A token's contract would turn it into tokens, which a
 * persona's key can't move. `isOwn` is asked about a contract: it may be an account of the same person.
 */
export async function recipientFault(
  chain: ChainDescriptor,
  persona: Hex,
  to: string,
  isOwn: (contract: string) => Promise<boolean>,
): Promise<'badAddress' | 'typo' | 'itself' | 'contract' | undefined> {
  const fault = pqRecipientFault(to, { own: persona, elsewhere: undefined, sent: 'native' })
  if (fault !== undefined) return fault === 'otherNetwork' ? 'badAddress' : fault
  const code = (await getCode(evmClient(chain), { address: to as Hex })) ?? '0x'
  return code === '0x' || code.startsWith(BORROWED_CODE) || (await isOwn(to)) ? undefined : 'contract'
}
