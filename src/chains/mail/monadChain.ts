import { useSettingsStore } from '#app/settings/settings.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { mail } from '#config/deployment/mail.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { t } from './texts.ts'

/** The person's own node replaces the public ones, with no fallback: a node learns which buckets somebody reads. */
export function monadChain(): ChainDescriptor {
  const chain = chainById('monad')
  if (!chain) throw new UserError('Monad is not configured.')
  const own = useSettingsStore.getState().rpcOverrides['monad']
  return own ? { ...chain, rpcs: [own] } : chain
}

export function monadClient(): EvmClient {
  return evmClient(monadChain())
}

/** What a unit of gas costs at most, for estimates: 1 when the network names no price. */
export const currentMaxFee = async (): Promise<bigint> => feeCap(await networkFees(monadClient())) || 1n

export function mailContractAddress(): Hex {
  if (!mail.contract) throw new UserError(t('unavailable'), { code: 'mail-unavailable' })
  return mail.contract
}
