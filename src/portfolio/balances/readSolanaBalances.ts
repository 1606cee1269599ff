import { askSolana } from '#chains/solana/solanaRpc.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { TOKEN_2022_PROGRAM_ID, TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { shortAddress4 } from '#lib/format/address.ts'
import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import type { BalanceReading } from './balanceReading.ts'

/** The result of the first node that answers. */
export function solanaReadRpc(
  urls: readonly string[],
  method: string,
  params: readonly unknown[],
  fetch: Fetch = serviceFetch.node,
): Promise<unknown> {
  if (urls.length === 0) throw new Error('all Solana RPCs failed')
  return askSolana(urls, (url) => jsonRpc(url, method, params, { fetch }), { fetch })
}

/**
 * SOL first, if it is asked for, then every token that the owner has. Throws when SOL can't be read. When the token
 * accounts can't, the balances of the tokens that were asked for are unknown.
 */
export async function readSolanaBalances(
  chain: ChainDescriptor,
  owner: string,
  tokens: readonly PortfolioToken[],
  fetch: Fetch = serviceFetch.node,
): Promise<BalanceReading[]> {
  const ask = (method: string, params: readonly unknown[]) => solanaReadRpc(chain.rpcs, method, params, fetch)
  const accountsOf = (programId: string) =>
    ask('getTokenAccountsByOwner', [owner, { programId }, { encoding: 'jsonParsed' }]).catch(() => undefined)
  const [sol, ...programs] = await Promise.all([
    ask('getBalance', [owner]),
    accountsOf(TOKEN_PROGRAM_ID),
    accountsOf(TOKEN_2022_PROGRAM_ID),
  ])
  const coin = tokens.find(({ address }) => address === 'native')
  const listed = new Map(tokens.filter((token) => token !== coin).map((token) => [token.address, token]))

  const bundled = new Map(tokensForChain(chain.id).map((token) => [token.address, token.decimals]))
  const held = new Map<string, { token: PortfolioToken; raw: bigint }>()
  for (const { mint, raw, decimals } of programs.flatMap(tokenAccounts)) {
    const known = held.get(mint)
    const listing = listed.get(mint) ?? { chainId: chain.id, address: mint, symbol: shortAddress4(mint) }
    // Any other record's decimals may be a search's guess, and amounts to send are made with them.
    const token = { ...listing, decimals: bundled.get(mint) ?? decimals }
    held.set(mint, { token, raw: raw + (known?.raw ?? 0n) })
  }
  const unread = programs.includes(undefined)
    ? [...listed.values()].filter(({ address }) => !held.has(address))
    : []
  const readings: BalanceReading[] = [
    ...Array.from(held.values(), ({ token, raw }) => ({
      token,
      raw,
      ui: displayNumber(raw, token.decimals),
    })),
    ...unread.map((token) => ({ token, raw: null, ui: null })),
  ]
  if (!coin) return readings
  const raw = lamports(sol)
  return [{ token: coin, raw, ui: displayNumber(raw, 9) }, ...readings]
}

function lamports(answer: unknown): bigint {
  const value = isRecord(answer) ? answer['value'] : undefined
  if (typeof value !== 'number' || !Number.isInteger(value) || value < 0)
    throw new TypeError('The node gave no balance.')
  return BigInt(value)
}

interface TokenAccount {
  mint: string
  raw: bigint
  decimals: number
}

function tokenAccounts(answer: unknown): TokenAccount[] {
  const list = isRecord(answer) ? answer['value'] : undefined
  return Array.isArray(list) ? list.flatMap((entry) => tokenAccount(entry) ?? []) : []
}

function tokenAccount(entry: unknown): TokenAccount | undefined {
  const info = ['account', 'data', 'parsed', 'info'].reduce<unknown>(
    (value, field) => (isRecord(value) ? value[field] : undefined),
    entry,
  )
  if (!isRecord(info) || !isRecord(info['tokenAmount'])) return undefined
  const { mint, tokenAmount } = info
  const { amount, decimals } = tokenAmount as Record<string, unknown>
  if (typeof mint !== 'string' || typeof amount !== 'string' || !/^\d{1,20}$/.test(amount)) return undefined
  if (!isDecimals(decimals) || /^0+$/.test(amount)) return undefined
  return { mint, raw: BigInt(amount), decimals }
}
