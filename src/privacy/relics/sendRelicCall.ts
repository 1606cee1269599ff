import type { EvmCall } from '#chains/evm/examineCall.ts'
import type { PaidOut } from '#chains/payments.ts'
import { cindreval } from '#config/deployment/relics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { withLock } from '#lib/withLock.ts'
import {
  type MonadOutcome,
  type MonadSender,
  type MonadStep,
  sendMonadCalls,
} from '#privacy/confidential/contracts/sendMonadCalls.ts'

import { verifiedVault } from './vault.ts'

interface RelicCall extends Pick<MonadStep, 'label'> {
  /** What the list of payments shows. */
  readonly paid: Pick<PaidOut, 'coin' | 'amount'>
  readonly call: (vault: Hex, onStep: (doing: string) => void) => Promise<EvmCall>
}

/** Two at once, in whatever tab, could seal under the same tag: each waits for the one before. Never throws. */
export function sendRelicCall(sender: MonadSender, { label, paid, call }: RelicCall): Promise<MonadOutcome> {
  const owner = sender.account.evmAddress
  const step: MonadStep = {
    label,
    record: { ...paid, to: cindreval, use: 'private' },
    once: 'relics',
    call: async (onStep) => call(await verifiedVault(), onStep),
  }
  return withLock(`zelvar-relics:${owner.toLowerCase()}`, () => sendMonadCalls(sender, [step]))
}
