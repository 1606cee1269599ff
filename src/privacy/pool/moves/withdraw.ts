import { type Hex, getAddress } from 'viem'

import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import type { Done, Failure } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { PoolSender } from '#privacy/pool/PoolOwner.ts'
import { dizedoruRpc } from '#privacy/pool/service/dizedoruRpc.ts'
import { type DizedoruToken, listedAddress, poolAddress } from '#privacy/pool/service/poolReads.ts'
import { assertNotSanctioned } from '#privacy/pool/service/sanctions.ts'
import { poolT as t } from '#privacy/pool/texts.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

import { strictAddress, transferCall } from './privateSend.ts'
import { sendOnVirtualChain } from './sendOnVirtualChain.ts'

export interface PreparedWithdrawal {
  readonly intentId: string
  readonly to: Hex
  readonly amount: bigint
  /** What arrives; 0 when the service doesn't say. */
  readonly recipientAmount: bigint
  readonly protocolFee: bigint
  /** Codes such as "recipient_is_depositor". */
  readonly warnings: readonly string[]
}

/** Announces a withdrawal to the service. Nothing moves before the transfer that follows. */
export async function prepareWithdrawal(
  network: DizedoruNetwork,
  { account }: Pick<PoolSender, 'account'>,
  token: DizedoruToken,
  destination: string,
  amount: bigint,
): Promise<PreparedWithdrawal> {
  const to = strictAddress(destination)
  const from = getAddress(account.evmAddress)
  if (to === from) throw new UserError(t('sameAddress'))
  await assertNotSanctioned(from, to, listedAddress(token))
  const answer = asRecord(
    await dizedoruRpc(network, 'dizedoru_prepareWithdrawal', [
      { from, to, token: poolAddress(token), amount: String(amount), mode: 'fast' },
    ]),
  )
  const intentId = asText(answer['intentId'])
  if (!intentId) throw new UserError(t('noIntent'))
  const quote = asRecord(answer['quote'])
  return {
    intentId,
    to,
    amount,
    recipientAmount: asAmount(quote['recipientAmount']),
    protocolFee: asAmount(quote['protocolFee']),
    warnings: asList(answer['warnings']).map(asText).filter(Boolean),
  }
}

/** Never throws. */
export async function executeWithdrawal(
  network: DizedoruNetwork,
  sender: PoolSender,
  token: DizedoruToken,
  { intentId, to, amount }: PreparedWithdrawal,
): Promise<Done | Failure<Done>> {
  const from = getAddress(sender.account.evmAddress)
  const outcome = await sendOnVirtualChain(network, sender, transferCall(token, to, amount), () =>
    assertNotSanctioned(from, to, listedAddress(token)),
  )
  // While the transfer may still go through, its intent has to stand: only with it does the money leave the pool.
  return whenKnown(outcome, {
    done: (done) => done,
    failed: () => callOffWithdrawal(network, from, intentId),
  })
}

/** While it is announced, a private payment of the same amount to the same address would leave the pool in public. */
export const callOffWithdrawal = (network: DizedoruNetwork, owner: string, id: string): Promise<unknown> =>
  dizedoruRpc(network, 'dizedoru_cancelWithdrawal', [{ from: getAddress(owner), id }])

/** A decimal text or a quantity; 0 when it is neither. */
function asAmount(value: unknown): bigint {
  const isExact = typeof value === 'number' && Number.isSafeInteger(value) && value >= 0
  const isText = typeof value === 'string' && /^(?:\d{1,78}|0x[\da-f]{1,64})$/i.test(value)
  return isExact || isText ? BigInt(value) : 0n
}
