import { switchOnNetwork } from '#app/settings/switchOnNetwork.ts'
import { portfolioKeys } from '#config/storageKeys/portfolio.ts'
import { isRecord } from '#lib/isRecord.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

import { isNativeMirrorToken } from '#core/chains/evm/nativeMirrors.ts'
import type { PortfolioToken } from './core/portfolio.ts'

/**
 * Bought or received through the wallet's own screens. The decimals may be a search's guess: whoever reads the balance
 * asks the contract.
 */
export interface AcquiredToken extends PortfolioToken {
  /** In milliseconds since 1970. */
  addedAt: number
}

const ACQUIRED_TOKENS_MAX = 200
const KEY = portfolioKeys.acquiredTokens

/** The newest first. */
export function readAcquiredTokens(): AcquiredToken[] {
  return readLocalList(KEY).filter(isAcquiredToken)
}

export function acquiredTokensFor(chainId: string): AcquiredToken[] {
  return readAcquiredTokens().filter((token) => token.chainId === chainId)
}

/** By network, ":" and address in lower case. */
export function acquiredTokenTimes(): Map<string, number> {
  return new Map(readAcquiredTokens().map((token) => [keyOf(token), token.addedAt]))
}

/** Its balance is read from now on, whether or not anybody lists it, and also if its network was switched off. */
export function addAcquiredToken({ chainId, address, symbol, decimals }: PortfolioToken): void {
  switchOnNetwork(chainId)
  if (!address || address === 'native' || isNativeMirrorToken(chainId, address)) return
  const tokens = readAcquiredTokens()
  if (tokens.some((token) => keyOf(token) === keyOf({ chainId, address }))) return
  const added = { chainId, address, symbol, decimals, addedAt: Date.now() }
  writeLocalList(KEY, [added, ...tokens].slice(0, ACQUIRED_TOKENS_MAX))
}

function keyOf({ chainId, address }: Pick<PortfolioToken, 'chainId' | 'address'>): string {
  return `${chainId}:${address.toLowerCase()}`
}

function isAcquiredToken(value: unknown): value is AcquiredToken {
  if (!isRecord(value)) return false
  const { chainId, address, symbol, decimals, addedAt } = value
  return (
    [chainId, address, symbol].every((text) => typeof text === 'string') &&
    Number.isInteger(decimals) &&
    typeof addedAt === 'number'
  )
}
