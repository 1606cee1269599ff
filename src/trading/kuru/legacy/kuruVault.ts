// Each market has a vault that quotes on its book with both assets and issues shares against them.
import { commonT } from '#app/i18n/common.ts'
import { encodeFunctionData, getAddress, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { agreedParams, kuruClient } from '#portfolio/kuru/getKuru2Market.ts'
import {
  approvalSteps,
  type KuruResult,
  type KuruStep,
  type KuruTrader,
  ownerOf,
  payoutOf,
  runKuruJob,
  depositOf,
} from '#trading/kuru/kuruJob.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'

import { KURU_ROUTER_ABI, KURU_VAULT_ABI as abi } from './kuruAbi.ts'
import { KURU_ROUTER, type KuruMarket, kuruSideToken } from './kuruProtocol.ts'

export interface KuruVaultPosition {
  readonly vault: Hex
  /**
   * Raw share units, in the form that withdrawFromVault takes.
   */
  readonly shares: bigint
  /** The owner's part and the whole, as display numbers. */
  readonly position: { readonly base: number; readonly quote: number; readonly sharePct: number }
  readonly pool: { readonly base: number; readonly quote: number }
}

/**
 * The router computes this address without showing that a vault exists there. The client can be
 * passed in so that agreedVaultOf can put the question to each node it is given.
 */
function vaultAddressOf({ address }: KuruMarket, client = kuruClient()): Promise<Hex> {
  return readContract(client, {
    abi: KURU_ROUTER_ABI,
    address: KURU_ROUTER,
    functionName: 'computeVaultAddress',
    args: [address, zeroAddress, false],
  })
}

/** For a payment: it approves this contract and sends it coins, so no single node gets to name it. */
async function agreedVaultOf(market: KuruMarket): Promise<Hex> {
  // The total supply is read only to make the callback fail where no vault answers; its value is
  // dropped. The address is wrapped in an array, the same shape that the market parameters have
  // when they go through agreedParams.
  const [vault] = await agreedParams(async (client) => {
    const address = await vaultAddressOf(market, client)
    // The address is only computed: MON sent there before the vault exists would be lost.
    await readContract(client, { abi, address, functionName: 'totalSupply' })
    return [address] as const
  })
  return vault
}

export async function readVaultPosition(owner: string, market: KuruMarket): Promise<KuruVaultPosition> {
  const address = await vaultAddressOf(market)
  // One failed read rejects the whole position, so shares are never shown against a missing total.
  const [shares, totalShares, [totalBase, totalQuote]] = await Promise.all([
    readContract(kuruClient(), { abi, address, functionName: 'balanceOf', args: [getAddress(owner)] }),
    readContract(kuruClient(), { abi, address, functionName: 'totalSupply' }),
    readContract(kuruClient(), { abi, address, functionName: 'totalAssets' }),
  ])
  // Multiplies before it divides, since bigint division drops the remainder: 1 share of 3 in a
  // pool of 1,000 atoms gives 333, while dividing first would give 0.
  const partOf = (part: bigint, whole: bigint) => ({
    base: displayNumber((totalBase * part) / whole, market.params.baseDecimals),
    quote: displayNumber((totalQuote * part) / whole, market.params.quoteDecimals),
  })
  // A vault without shares would mean a division by zero, which throws for bigints. Otherwise 25
  // shares of 200 give a sharePct of 12.5.
  const position =
    totalShares === 0n
      ? { base: 0, quote: 0, sharePct: 0 }
      : { ...partOf(shares, totalShares), sharePct: (Number(shares) / Number(totalShares)) * 100 }
  // A part of 1 in 1 is the whole pool, which also works while no shares exist.
  return { vault: address, shares, position, pool: partOf(1n, 1n) }
}

/** The amounts are decimal texts; an empty one is 0. Answers with the deposit's hash. */
export async function depositToVault(
  trader: KuruTrader,
  market: KuruMarket,
  baseAmount: string,
  quoteAmount: string,
): Promise<KuruResult<string>> {
  const { baseAsset, baseDecimals, quoteAsset, quoteDecimals } = market.params
  // The comparison also turns a negative amount or a text that is no number into 0, so
  // scaleDecimal sees only positive amounts.
  const base = Number(baseAmount) > 0 ? scaleDecimal(baseAmount, baseDecimals) : 0n
  const quote = Number(quoteAmount) > 0 ? scaleDecimal(quoteAmount, quoteDecimals) : 0n
  // One side may be 0, but not both. This is checked before the vault's address is asked for.
  if (base + quote === 0n) throw new UserError(commonT('common.enterAmount'))
  const to = await agreedVaultOf(market)
  // The zero address is MON, which is sent along as value; a side in any other token adds nothing
  // here.
  const value = (baseAsset === zeroAddress ? base : 0n) + (quoteAsset === zeroAddress ? quote : 0n)
  const data = encodeFunctionData({ abi, functionName: 'deposit', args: [base, quote, ownerOf(trader)] })
  // Approvals go first, as the vault can't pull a token before it is allowed to. The deposit stays
  // last because its hash is the answer. The record holds a single side: the quote amount if there
  // is one, else the base amount.
  const steps: KuruStep[] = [
    ...approvalSteps(baseAsset, to, base),
    ...approvalSteps(quoteAsset, to, quote),
    {
      label: t('kuru.vault.depositing'),
      call: { to, data, value },
      track: 'deposit',
      record:
        quote > 0n
          ? depositOf(to, kuruSideToken(market, 'quote'), quote)
          : depositOf(to, kuruSideToken(market, 'base'), base),
    },
  ]
  return runKuruJob(trader, steps, (last) => last.hash)
}

export async function withdrawFromVault(
  trader: KuruTrader,
  market: KuruMarket,
  shares: bigint,
): Promise<KuruResult<string>> {
  if (shares <= 0n) throw new UserError(t('nothingToWithdraw'))
  const owner = ownerOf(trader)
  // The owner fills both address arguments, so the assets go to the account that holds the shares.
  // The vault's address is agreed on here as well, as for a deposit.
  const call = {
    to: await agreedVaultOf(market),
    data: encodeFunctionData({ abi, functionName: 'withdraw', args: [shares, owner, owner] }),
  }
  const { baseAsset, quoteAsset } = market.params
  const step = { label: t('kuru.vault.withdrawing'), call, ...payoutOf(call.to, baseAsset, quoteAsset) }
  return runKuruJob(trader, [step], (last) => last.hash)
}
