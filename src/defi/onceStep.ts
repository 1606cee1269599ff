import { type EvmPayer, signerOf } from '#chains/evm/evmSigner.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import type { CallOptions } from '#chains/evm/sendCall.ts'
import { type CallStep, evmStep } from '#chains/evm/sendCalls.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { JobStep } from '#lib/runJob.ts'

import { assertNoneOpen, writtenDown } from './lending/markets/openTransaction.ts'

type Sender = EvmPayer & Pick<CallOptions, 'timeoutMs'> & { readonly chain: ChainDescriptor }

/** A step that is remembered until its end is known, and waits for an earlier one on its network, also after a reload. */
export function onceStep(sender: Sender, step: CallStep): JobStep<WithReceipt> {
  const { chain } = sender
  const { address } = signerOf(sender)
  // On Monad the list is shared with lending; a hash can only be looked up on its own network.
  const list = chain.id === 'monad' ? address : `${address}:${chain.id}`
  const remembered = writtenDown(list, evmStep(sender, step))
  return {
    ...remembered,
    send: async (onProgress, earlier) => {
      await assertNoneOpen(chain, list)
      return remembered.send(onProgress, earlier)
    },
  }
}
