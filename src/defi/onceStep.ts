import { type EvmPayer, signerOf } from '#chains/evm/evmSigner.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import type { CallOptions } from '#chains/evm/sendCall.ts'
import { type CallStep, evmStep } from '#chains/evm/sendCalls.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { JobStep } from '#lib/runJob.ts'

import { assertNoneOpen, writtenDown } from './lending/markets/openTransaction.ts'

type Sender = EvmPayer & Pick<CallOptions, 'timeoutMs'> & { readonly chain: ChainDescriptor }

/** On Monad the list is shared with lending; a hash can only be looked up on its own network. */
export const openListOf = ({ id }: ChainDescriptor, owner: string): string =>
  id === 'monad' ? owner : `${owner}:${id}`

/** A step that is remembered until its end is known, and waits for an earlier one on its network, also after a reload. */
export function onceStep(sender: Sender, step: CallStep): JobStep<WithReceipt> {
  const { chain } = sender
  const list = openListOf(chain, signerOf(sender).address)
  const remembered = writtenDown(list, evmStep(sender, step))
  return {
    ...remembered,
    send: async (onProgress, earlier) => {
      await assertNoneOpen(chain, list)
      return remembered.send(onProgress, earlier)
    },
  }
}
