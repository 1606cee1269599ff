import { type Hex, getAddress, isAddress } from 'viem'

import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { Outcome } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { isReceivingKeyRegistered } from '#privacy/pool/nativeChain.ts'
import type { PoolSender } from '#privacy/pool/PoolOwner.ts'
import { type DizedoruToken, listedAddress } from '#privacy/pool/service/poolReads.ts'
import { assertNotSanctioned } from '#privacy/pool/service/sanctions.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { sendOnVirtualChain, type VirtualCall } from './sendOnVirtualChain.ts'

/** Pays somebody inside the pool. Never throws. */
export function privateSend(
  network: DizedoruNetwork,
  sender: PoolSender,
  token: DizedoruToken,
  recipient: Hex,
  amount: bigint,
): Promise<Outcome> {
  return sendOnVirtualChain(network, sender, transferCall(token, recipient, amount), () =>
    assertCanReceive(network, sender.account.evmAddress, token, recipient),
  )
}

/** Throws unless the text is somebody else's address who takes private payments. */
export async function assertCanReceive(
  network: DizedoruNetwork,
  own: string,
  token: DizedoruToken,
  recipient: string,
): Promise<void> {
  const to = strictAddress(recipient)
  if (to.toLowerCase() === own.toLowerCase()) throw new UserError(t('ownAddress'))
  await assertNotSanctioned(own, to, listedAddress(token))
  if (!(await isReceivingKeyRegistered(network, to))) throw new UserError(t('cantReceive'))
}

/** A mixed-case address with a wrong checksum has a slip in it. */
export function strictAddress(text: string): Hex {
  if (!isAddress(text)) throw new UserError(t('noAddress'))
  return getAddress(text)
}

export function transferCall(token: DizedoruToken, to: Hex, amount: bigint): VirtualCall {
  const spends = { token, amount }
  if (token.isNative) return { to, value: amount, spends }
  return { ...tokenTransfer(token.address, to, amount), spends }
}
