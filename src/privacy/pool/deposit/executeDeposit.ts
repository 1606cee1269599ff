import { assertOnce } from '#chains/once.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { type CallStep, sendCalls } from '#chains/evm/sendCalls.ts'
import { DIZEDORU_POOL, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { unsent } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { payOnce } from '#lib/payOnce.ts'
import type { JobOutcome } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import { nativeChain } from '#privacy/pool/nativeChain.ts'
import type { PoolSender } from '#privacy/pool/PoolOwner.ts'
import { type DizedoruToken, listedAddress } from '#privacy/pool/service/poolReads.ts'
import { assertNotSanctioned } from '#privacy/pool/service/sanctions.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { depositCall } from './depositCall.ts'
import { depositVerdictText } from './depositVerdictText.ts'
import type { DepositQuote } from './quoteDeposit.ts'

const DEPOSIT = 'pool deposit'

/** Nodes of a network with fast blocks may not have the approval yet. */
const AFTER_APPROVAL_MS = 2_000

/** Pays what was quoted into the pool, after an approval of exactly that. Never throws. */
export function executeDeposit(
  network: DizedoruNetwork,
  { account, keyring, intent, onProgress }: PoolSender,
  token: DizedoruToken,
  quote: DepositQuote,
): Promise<JobOutcome<WithReceipt>> {
  const { symbol, decimals, isNative } = token
  const { send } = quote.plan
  const deposit: CallStep = {
    label: t('step.deposit', { symbol }),
    gas: { marginPercent: 30 },
    // It stays the person's own money, so nobody is named.
    record: {
      to: '',
      coin: { address: isNative ? 'native' : token.address, symbol },
      amount: displayNumber(send, decimals),
      use: 'deposit',
    },
    once: DEPOSIT,
    call: async ([approval]) => {
      if (approval && network.reserveNative > 0) await pause(AFTER_APPROVAL_MS)
      return depositCall(network, account.evmAddress, token, quote)
    },
  }
  const approve = { token: token.address, spender: DIZEDORU_POOL, amount: send }
  return payOnce(intent, async () => {
    try {
      await assertDepositable(account.evmAddress, token, quote)
    } catch (error) {
      return unsent(error)
    }
    const steps = isNative ? [deposit] : [{ approve, label: t('step.approve', { symbol }) }, deposit]
    const mostFee = quote.networkFee?.most
    return sendCalls({ chain: nativeChain(network), account, keyring, mostFee, onProgress, steps })
  })
}

async function assertDepositable(
  address: string,
  token: DizedoruToken,
  { check, isPull }: DepositQuote,
): Promise<void> {
  await assertNotSanctioned(address, listedAddress(token))
  if (check.verdict !== 'ok') throw new UserError(depositVerdictText(check))
  if (isPull) throw new UserError(t('pullScheme'))
}

/** Throws while an earlier deposit may still land, and once when it has landed unseen. */
export const assertNoOpenDeposit = (network: DizedoruNetwork, address: string): Promise<void> =>
  assertOnce(nativeChain(network), address, DEPOSIT)
