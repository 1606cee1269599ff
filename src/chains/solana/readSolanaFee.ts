import { activeChain } from '#chains/activeChain.ts'
import { asNumber, asRecord } from '#lib/asValue.ts'
import { pollUntil } from '#lib/poll.ts'

import { solanaRpc } from './solanaRpc.ts'

/** In lamports, what the network took for a transaction that a block has. Nothing where no node can tell. */
export const readSolanaFee = (hash: string): Promise<string | undefined> =>
  pollUntil(
    async () => {
      const params = [hash, { commitment: 'confirmed', encoding: 'json', maxSupportedTransactionVersion: 0 }]
      const answer = await solanaRpc(activeChain('solana').rpcs, 'getTransaction', params)
      const fee = asNumber(asRecord(asRecord(answer)['meta'])['fee'])
      return fee === null ? undefined : String(fee)
    },
    { everyMs: 1500, timeoutMs: 6000 },
  )
