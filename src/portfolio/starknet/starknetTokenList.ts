import { portfolioKeys } from '#config/storageKeys/portfolio.ts'
import {
  isValidStarknetAddress,
  normalizeStarknetAddr,
  sameStarknetAddr,
} from '#core/chains/starknet/starknetAddressText.ts'
import {
  coreStarknetToken,
  STARKNET_CORE_TOKENS,
  type StarknetToken,
} from '#core/chains/starknet/starknetTokens.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

const MOST_TOKENS = 60

const keyOf = (owner: string) => `${portfolioKeys.starknetTokens}${owner.toLowerCase()}`

export function starknetTokenList(owner: string): StarknetToken[] {
  return [...STARKNET_CORE_TOKENS, ...customStarknetTokens(owner)]
}

/** What the person chose to follow, oldest first. */
export function customStarknetTokens(owner: string): StarknetToken[] {
  return readLocalList(keyOf(owner)).flatMap((entry) => storedToken(asRecord(entry)) ?? [])
}

/** Throws for an invalid address. */
export function addStarknetToken(owner: string, token: StarknetToken): void {
  const address = normalizeStarknetAddr(token.address)
  if (!coreStarknetToken(address)) save(owner, [...without(owner, address), { ...token, address }])
}

export function removeStarknetToken(owner: string, address: string): void {
  save(owner, without(owner, address))
}

function without(owner: string, address: string): StarknetToken[] {
  return customStarknetTokens(owner).filter((token) => !sameStarknetAddr(token.address, address))
}

function save(owner: string, tokens: readonly StarknetToken[]): void {
  attempt(() => writeLocalList(keyOf(owner), tokens.slice(-MOST_TOKENS)))
}

function storedToken(entry: Record<string, unknown>): StarknetToken | undefined {
  const { symbol, name, decimals, tags } = entry
  const address = asText(entry['address'])
  if (!isValidStarknetAddress(address) || typeof symbol !== 'string' || !isDecimals(decimals))
    return undefined
  return {
    ...entry,
    address: normalizeStarknetAddr(address),
    symbol,
    name: asText(name) || symbol,
    decimals,
    tags: asList(tags).map(asText),
  }
}
