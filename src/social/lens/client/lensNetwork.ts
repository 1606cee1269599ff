import { estimateGas, getBalance, getGasPrice } from 'viem/actions'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { switchOnNetwork } from '#app/settings/switchOnNetwork.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { LENS, LENS_ENDPOINTS } from '#config/deployment/lens.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'
import { assertSettled } from '#social/personas/movePersonaMoney.ts'
import { type SendOptions, sendAsPersona } from '#social/personas/sendAsPersona.ts'

import type { LensActor } from './LensAccount.ts'

/** Not among the wallet's networks at first: only personas use it, for what they do on Lens. */
export const LENS_NETWORK: ChainDescriptor = {
  id: 'lens',
  kind: 'evm',
  name: 'Lens Chain',
  chainId: LENS_CHAIN.chainId,
  gasToken: { symbol: 'GHO', decimals: 18 },
  rpcs: [LENS_ENDPOINTS.rpc],
  explorer: LENS.explorer,
  defaultEnabled: false,
}

/** Money is about to arrive at the wallet's own address there: from then on the wallet shows it, and can send it on. */
export async function showLensNetwork(): Promise<void> {
  const settings = useSettingsStore.getState()
  const { chainId } = LENS_NETWORK
  const known = effectiveNetworks(settings).find((one) => one.chainId === chainId)
  const id = known?.id ?? `custom-${chainId}`
  if (!known) await settings.addNetwork({ ...LENS_NETWORK, id })
  switchOnNetwork(id)
}

/** What an address has for fees on Lens Chain, in wei of GHO. */
export function gasBalance(address: Hex): Promise<bigint> {
  return getBalance(evmClient(LENS_NETWORK), { address })
}

export interface GasWithdrawal {
  /** In wei. */
  readonly amount: bigint
  readonly gas: bigint
  readonly feePerGas: bigint
}

/** All that a persona has on Lens Chain, less the highest fee. Throws when nothing is left of it. */
export async function planWithdrawal(from: Hex, to: Hex): Promise<GasWithdrawal> {
  const client = evmClient(LENS_NETWORK)
  const [balance, price, estimate] = await Promise.all([
    getBalance(client, { address: from }),
    getGasPrice(client),
    estimateGas(client, { account: from, to, value: 1n, prepare: false }).catch(async (error: unknown) => {
      // An empty account can't even be estimated.
      if ((await gasBalance(from)) <= 1n) throw new UserError(t('nothingToWithdraw'))
      throw error
    }),
  ])
  const feePerGas = price * 2n
  const gas = (estimate * 12n) / 10n
  if (gas > LENS_CHAIN.maxGas / 10n || feePerGas > LENS_CHAIN.maxFeePerGas)
    throw new UserError(t('networkFeeTooHigh'))
  const amount = balance - gas * feePerGas
  if (amount <= 0n) throw new UserError(t('nothingToWithdraw'))
  return { amount, gas, feePerGas }
}

/** Sends what the person saw. Never throws. */
export async function withdrawGas(
  actor: LensActor,
  to: Hex,
  { amount, gas, feePerGas }: GasWithdrawal,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  const { keyring, accountId, persona } = actor
  try {
    await assertSettled(LENS_NETWORK, actor.address)
    return await sendAsPersona(actor, {
      ...options,
      chain: LENS_NETWORK,
      call: { to, value: amount, gas },
      fees: { maxFeePerGas: feePerGas, maxPriorityFeePerGas: 0n },
      sign: (transaction) => keyring.signLensWithdraw(accountId, persona, transaction),
      tooPoor: t('nothingToWithdraw'),
    })
  } catch (error) {
    return unsent(error)
  }
}
