import { useEffect, useRef, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { chainById } from '#core/chains/chains.ts'
import { isChainNative } from '#core/chains/nativeToken.ts'
import { isSilent } from '#lib/http/serviceFetch.ts'
import type { TokenScan } from '#portfolio/scan/core/tokenScan.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'
import {
  placeholderDecimals,
  searchChainName,
  type TokenHit,
} from '#portfolio/search/core/tokenSearchResult.ts'
import { resolveContract } from '#portfolio/search/lookups.ts'

import { buyT as t } from './texts.ts'

/** From "pay" on, the shared flow takes over. */
export type BuyStep =
  | { at: 'input'; problem?: string }
  | { at: 'resolving' | 'scanning' }
  | { at: 'pick-chain'; candidates: readonly TokenHit[]; skipScan: boolean }
  | { at: 'scan'; token: TokenHit; scan: TokenScan | null }
  | { at: 'multi'; token: TokenHit; scan: TokenScan | null }
  /** `scan` is where "Back" leads; without it, to the search. */
  | { at: 'pay'; token: TokenHit; scan?: BuyStep }
  | { at: 'near'; tokenId: string }

interface GivenAddress {
  readonly address: string
  readonly chainId?: string | undefined
}

/** Begins with the check of a `given` address. `go` drops whatever lookup is still on its way. */
export function useBuySteps(first: BuyStep, given?: GivenAddress) {
  const [step, setStep] = useState<BuyStep>(given ? { at: 'resolving' } : first)
  const latest = useRef<unknown>(undefined)
  const go = (next: BuyStep) => {
    latest.current = undefined
    setStep(next)
  }
  const wait = async (at: 'resolving' | 'scanning', next: Promise<BuyStep>) => {
    latest.current = next
    setStep({ at })
    const arrived = await next
    if (latest.current === next) setStep(arrived)
  }
  const resolve = (address: string, chainId: string | undefined, skipScan: boolean) =>
    void wait('resolving', stepForAddress(address, chainId, skipScan))
  const begin = useLatestCallback(() => {
    if (given) resolve(given.address, given.chainId, false)
  })
  useEffect(begin, [begin])
  return {
    step,
    go,
    openToken: (token: TokenHit, skipScan: boolean) => void wait('scanning', stepForToken(token, skipScan)),
    resolve,
  }
}

/** A network's own coin. */
export function coinOf(chainId: string): TokenHit {
  const { symbol = chainId, decimals = 18 } = chainById(chainId)?.gasToken ?? {}
  return { ...unknownToken(chainId, 'native'), symbol, name: symbol, decimals }
}

function unknownToken(chainId: string, address: string): TokenHit {
  return {
    chainId,
    chainName: searchChainName(chainId),
    address,
    symbol: address.slice(0, 6),
    name: 'Token',
    decimals: placeholderDecimals(chainId),
    priceUsd: null,
    liquidityUsd: 0,
  }
}

export async function stepForAddress(
  address: string,
  chainId: string | undefined,
  skipScan: boolean,
): Promise<BuyStep> {
  if (chainId && isChainNative({ chainId, token: address })) return stepForToken(coinOf(chainId), skipScan)
  const isPrivate = isSilent('market')
  const candidates = await resolveContract(address).catch(() => (isPrivate ? [] : undefined))
  if (!candidates) return { at: 'input', problem: t('buy.err.lookup') }
  const [only, second] = candidates
  if (!only && chainId) return stepForToken(unknownToken(chainId, address), skipScan)
  if (!only) return { at: 'input', problem: t(isPrivate ? 'buy.err.private' : 'buy.err.notFound') }
  const meant = candidates.find((one) => one.chainId === chainId) ?? (second ? undefined : only)
  return meant ? stepForToken(meant, skipScan) : { at: 'pick-chain', candidates, skipScan }
}

async function stepForToken(found: TokenHit, skipScan: boolean): Promise<BuyStep> {
  const { chainId, address } = found
  if (chainId === 'near') return { at: 'near', tokenId: address }
  if (skipScan || address === 'native') return { at: 'pay', token: found }
  const scan = await scanToken(address, Date.now(), undefined, chainId).catch(() => null)
  return { at: 'scan', token: found, scan }
}
