import { type Address, erc20Abi, getAddress, isAddress } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LEND_CHAIN, type LendAsset } from '#config/deployment/lending.ts'
import { UserError } from '#lib/UserError.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { tokenSymbol } from '#portfolio/core/strangerText.ts'

import { lendStepT as t } from './texts.ts'

export const balanceOf = (client: EvmClient, address: Address, owner: Address): Promise<bigint> =>
  readContract(client, { abi: erc20Abi, address, functionName: 'balanceOf', args: [owner] })

/** A token that the wallet knows keeps its own symbol and decimals, whatever a node says: they decide how much moves. */
export function ownAsset(said: LendAsset): LendAsset {
  const isIt = ({ address }: { address: string }) => address.toLowerCase() === said.address.toLowerCase()
  const known = tokensForChain(LEND_CHAIN).find(isIt)
  return known ? { address: said.address, symbol: known.symbol, decimals: known.decimals } : said
}

/** What the token doesn't say is taken from `unknown`; without that, the read fails. */
export async function readAsset(
  client: EvmClient,
  address: Address,
  unknown?: Omit<LendAsset, 'address'>,
): Promise<LendAsset> {
  const or = <Value>(read: Promise<Value>, value: Value | undefined) =>
    value === undefined ? read : read.catch(() => value)
  const [symbol, decimals] = await Promise.all([
    or(readContract(client, { abi: erc20Abi, address, functionName: 'symbol' }), unknown?.symbol),
    or(readContract(client, { abi: erc20Abi, address, functionName: 'decimals' }), unknown?.decimals),
  ])
  return ownAsset({ address, symbol: tokenSymbol(symbol), decimals })
}

export const UNNAMED_ASSET = { symbol: '?', decimals: 18 }

/** The reads that succeed, in their order. */
export async function readable<Value>(reads: readonly Promise<Value>[]): Promise<Value[]> {
  return (await Promise.allSettled(reads)).flatMap((read) =>
    read.status === 'fulfilled' ? [read.value] : [],
  )
}

/** An amount that can't be read counts as 0, so that it doesn't hide the others; `unread` says that there is such a one. */
export async function amountsOrZero<Name extends string>(reads: Record<Name, Promise<bigint>>) {
  let unread = false
  const amounts = Object.entries<Promise<bigint>>(reads).map(async ([name, read]) => {
    const amount = await read.catch(() => undefined)
    unread ||= amount === undefined
    return [name, amount ?? 0n] as const
  })
  return { ...(Object.fromEntries(await Promise.all(amounts)) as Record<Name, bigint>), unread }
}

export function pastedAddress(text: string): Address {
  if (!isAddress(text)) throw new UserError(t('notAnAddress'))
  return getAddress(text)
}
