import type { EvmCall } from '#chains/evm/examineCall.ts'
import { earlierSent } from '#chains/evm/earlierSent.ts'
import { cindreval } from '#config/deployment/relics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { monad } from '#privacy/confidential/contracts/monad.ts'
import {
  type MonadOutcome,
  type MonadSender,
  type MonadStep,
  sendMonadCalls,
} from '#privacy/confidential/contracts/sendMonadCalls.ts'

import { relicsT as t } from './texts.ts'
import { verifiedVault } from './vault.ts'

interface RelicCall extends Pick<MonadStep, 'label'> {
  /** What the list of sent transactions shows. */
  readonly paid: { readonly symbol: string; readonly amountUi: number | null }
  readonly call: (vault: Hex, onStep: (doing: string) => void) => Promise<EvmCall>
}

/**
 * One transaction with the vault. Two at once, in whatever tab, could seal under the same tag: each waits for the end of
 * the one before. Never throws.
 */
export function sendRelicCall(sender: MonadSender, { label, paid, call }: RelicCall): Promise<MonadOutcome> {
  const owner = sender.account.evmAddress
  const step: MonadStep = {
    label,
    record: { ...paid, recipient: cindreval, usdAtSend: null, passkeyAccount: false },
    call: async (onStep) => {
      const vault = await verifiedVault()
      await assertNoneOpen(owner)
      return call(vault, onStep)
    },
  }
  return withLock(`zelvar-relics:${owner.toLowerCase()}`, () => sendMonadCalls(sender, [step]))
}

async function assertNoneOpen(owner: string): Promise<void> {
  const isOurs = ({ recipient }: { recipient: string }) => recipient.toLowerCase() === cindreval.toLowerCase()
  const earlier = await earlierSent(monad(), owner, isOurs)
  if (earlier === 'open') throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
  if (earlier === 'landed') throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
}
