import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { LookupTable } from '#core/chains/solana/compileSolanaMessage.ts'
import {
  type ParsedSolanaMessage,
  parseSolanaMessage,
  writableStaticKeys,
} from '#core/chains/solana/parseSolanaMessage.ts'
import { splitWireTransaction } from '#core/chains/solana/wireTransaction.ts'
import { readLookupTables } from '#guard/solana/readLookupTables.ts'
import { UserError } from '#lib/UserError.ts'
import { JupiterProvider } from '#swap/providers/JupiterProvider.ts'
import type { RouteQuote, RouteRequest } from '#swap/core/route.ts'

import { executeVaultOp, type VaultOperation } from './executeVaultOp.ts'
import type { VaultOutcome, VaultRequest } from './runForPayer.ts'
import { vaultT as t } from './texts.ts'

export const PQ_SOL_QUOTE_TTL_MS = 30_000

export interface PqSolanaSwapRequest {
  readonly vault: string
  /** "native" for SOL, on either side. */
  readonly fromMint: string
  readonly toMint: string
  readonly amountRaw: bigint
  readonly slippageBps: number
  readonly fromDecimals: number
  readonly toDecimals: number
  readonly feeFree?: boolean
}

export interface PqSolanaSwapQuote {
  readonly request: RouteRequest
  readonly quote: RouteQuote
  readonly txBase64: string
  readonly quotedAtMs: number
}

export async function quotePqSolanaSwap(
  { vault, fromMint, toMint, ...terms }: PqSolanaSwapRequest,
  signal?: AbortSignal,
): Promise<PqSolanaSwapQuote> {
  const quotedAtMs = Date.now()
  const request = {
    ...terms,
    fromChainId: 'solana',
    toChainId: 'solana',
    fromToken: fromMint,
    toToken: toMint,
    fromAddress: vault,
    toAddress: vault,
  }
  const quote = await new JupiterProvider().quote(request, signal)
  if (quote?.execution.kind !== 'solana') throw new UserError(t('noRoute'))
  return { request, quote, txBase64: quote.execution.txBase64, quotedAtMs }
}

/** Runs a quoted route inside the vault. Slippage and the least output stand in the route itself. Never throws. */
export function swapPqSolana({
  swap,
  ...request
}: VaultRequest & { swap: PqSolanaSwapQuote }): Promise<VaultOutcome> {
  return executeVaultOp(request, ({ chain, info }) => {
    if (Date.now() - swap.quotedAtMs > PQ_SOL_QUOTE_TTL_MS) throw new UserError(t('quoteExpired'))
    return routeToVaultOp(chain, swap.txBase64, info.vault)
  })
}

/** A route's finished transaction as instructions that the vault can run. */
export async function routeToVaultOp(
  chain: ChainDescriptor,
  txBase64: string,
  vault: string,
): Promise<VaultOperation> {
  const parsed = parseSolanaMessage(splitWireTransaction(txBase64).message)
  if (parsed.numRequiredSigs !== 1 || parsed.staticKeys[0] !== vault) throw new UserError(t('otherSigner'))
  const tables = await readLookupTables(
    chain,
    parsed.lookups.map(({ table }) => table),
  )
  if (tables.length < parsed.lookups.length) throw new UserError(t('missingTable'))
  return { inner: expand(parsed, tables), tables }
}

function expand(parsed: ParsedSolanaMessage, tables: readonly LookupTable[]) {
  const loaded = (right: 'writable' | 'readonly') =>
    parsed.lookups.flatMap((lookup, at) => lookup[right].map((index) => tables[at]?.entries[index]))
  const writable = new Set([...writableStaticKeys(parsed), ...loaded('writable')])
  const accounts = [...parsed.staticKeys, ...loaded('writable'), ...loaded('readonly')]
  const accountAt = (index: number): string => {
    const account = accounts[index]
    if (account === undefined) throw new UserError(t('missingTable'))
    return account
  }
  return parsed.instructions.map(({ programIdIndex, accountIndexes, data }) => ({
    programId: accountAt(programIdIndex),
    keys: accountIndexes.map((index) => {
      const pubkey = accountAt(index)
      return { pubkey, isSigner: index < parsed.numRequiredSigs, isWritable: writable.has(pubkey) }
    }),
    data,
  }))
}
