import { encodeFunctionData } from 'viem'

import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ENTRY_POINT_ABI, ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type OnProgress, type Settled, report } from '#lib/outcome.ts'

import { settle } from './confirmSponsoredOp.ts'
import { lookAtOperation } from './lookAtOperation.ts'
import { type SponsoredOp, pendingGaslessOps } from './pendingGaslessOps.ts'
import { gaslessT as t } from './texts.ts'

export interface Recovery extends AccountPayer {
  readonly chain: ChainDescriptor
  readonly op: SponsoredOp
  readonly onProgress?: OnProgress | undefined
}

const INCREMENT_NONCE = {
  to: ENTRY_POINT_V07,
  data: encodeFunctionData({ abi: ENTRY_POINT_ABI, functionName: 'incrementNonce', args: [0n] }),
} as const

/**
 * Uses up an open operation's nonce with a transaction of the account, and answers with the operation's outcome: it may
 * have won the race. `undefined` means that it may still land, so nothing may be paid in its place. Never throws.
 */
export async function recoverPendingGasless({
  op,
  onProgress,
  ...payer
}: Recovery): Promise<Settled | undefined> {
  const before = await lookAtOperation(payer.chain, op)
  if (before.is !== 'open') return settle(op, before)
  report(onProgress, { doing: t('gasless.step.cancelling') })
  let noted: Promise<unknown> | undefined
  await sendCall({
    ...payer,
    call: INCREMENT_NONCE,
    // Progress isn't passed on: a screen would take the cancel for a part of the payment.
    onProgress: ({ hash }) => {
      if (hash)
        noted ??= pendingGaslessOps(op.sender)
          .noteCancel(op.nonce, hash as Hex)
          .catch(() => undefined)
    },
  })
  await noted
  return settle(op, await lookAtOperation(payer.chain, op))
}
