import { type Approval, approvalCalls } from '#chains/evm/allowance.ts'
import type { EvmCall } from '#chains/evm/examineCall.ts'
import { type CallStep, sendCalls } from '#chains/evm/sendCalls.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Done, type Failure, type OnProgress, report, unsent } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { isPasskeyAccount } from '#security/smartAccount/accountReads.ts'
import { assertNothingRelayed, sendWithPasskey } from '#send/fee/relayedWays.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

import { monad } from './monad.ts'

export interface MonadSender {
  readonly account: WalletAccount
  /** What the person confirmed: it is sent once. */
  readonly intent?: object | undefined
  readonly onProgress?: OnProgress | undefined
}

export interface MonadStep extends Pick<CallStep, 'label' | 'record' | 'leaves'> {
  /** Lets the contract take exactly the amount first, unless it may already. */
  readonly approve?: Approval
  /** Made when its turn comes; `onStep` hears what takes so long. */
  readonly call: (onStep: (doing: string) => void) => Promise<EvmCall>
}

export type MonadOutcome = Done | Failure<Done>

/**
 * Everything that this wallet does on chain for private balances. A passkey account signs with its passkey, any other with
 * its own key. Never throws.
 */
export function sendMonadCalls(sender: MonadSender, steps: readonly MonadStep[]): Promise<MonadOutcome> {
  const { account, intent, onProgress } = sender
  const address = account.evmAddress as Hex
  const onStep = (doing: string) => report(onProgress, { doing })
  return payOnce(intent, async (): Promise<MonadOutcome> => {
    const chain = monad()
    if (await isPasskeyAccount(address)) {
      try {
        const calls: EvmCall[] = []
        for (const { approve, call } of steps) {
          if (approve) calls.push(...(await approvalCalls(chain, address, approve)))
          calls.push(await call(onStep))
        }
        return await sendWithPasskey({ address, calls: calls.map(withTarget), onProgress })
      } catch (error) {
        return unsent(error)
      }
    }
    try {
      await assertNothingRelayed(chain, address)
    } catch (error) {
      return unsent(error)
    }
    const job = await sendCalls({
      chain,
      account,
      keyring,
      onProgress,
      steps: steps.flatMap(({ approve, call, ...step }) => [
        ...(approve ? [{ approve }] : []),
        { ...step, call: () => call(onStep) },
      ]),
    })
    return whenKnown(job, { done: ({ hash = '' }): Done => ({ is: 'done', hash }) })
  })
}

function withTarget({ to, value, data }: EvmCall) {
  if (!to) throw new Error('A passkey account deploys nothing.')
  return { to, ...(value !== undefined && { value }), ...(data && { data }) }
}
