// Turns what a provider built into something to sign. What is malformed, or would be refused before signing anyway,
// becomes "none", so that it can't displace an honest route at the top of the list.

import { chainById } from '#core/chains/chains.ts'
import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { hexToBytes, isHex } from '#lib/encoding/hex.ts'

import { asUnitsOrZero } from './answerFields.ts'
import { checkEvmExecution } from './checkEvmExecution.ts'
import { nativeSpendCap } from './nativeSpendCap.ts'
import type { EvmExecution, RouteExecution, RouteRequest, SolanaRouteInstruction } from './route.ts'

export const NO_EXECUTION: RouteExecution = { kind: 'none' }

export interface EvmTerms {
  /** Who takes a token input. Without one the route gets no approval. */
  readonly spender?: unknown
  readonly nativeFeeRaw?: bigint
}

/** `tx` is the provider's `{ to, data, value, chainId }`. */
export function evmExecution(
  provider: string,
  request: RouteRequest,
  tx: unknown,
  { spender, nativeFeeRaw = 0n }: EvmTerms,
): RouteExecution {
  const chainId = chainById(request.fromChainId)?.chainId
  const { to, data = '0x', value: saidValue, chainId: saidChainId } = asRecord(tx)
  const value = asUnitsOrZero(saidValue)
  if (chainId === undefined || asUnits(saidChainId ?? chainId) !== BigInt(chainId)) return NO_EXECUTION
  if (!isHex(to, 20) || !isHex(data) || value === undefined) return NO_EXECUTION

  const approved = request.fromToken === 'native' ? undefined : (spender ?? undefined)
  if (approved !== undefined && !isHex(approved, 20)) return NO_EXECUTION
  const execution: EvmExecution = {
    kind: 'evm',
    tx: { to, data, value, chainId },
    ...(approved && { approval: { token: request.fromToken, spender: approved, amount: request.amountRaw } }),
    ...(nativeFeeRaw > 0n && { nativeFeeRaw }),
  }
  return isSignable(provider, request, execution) ? execution : NO_EXECUTION
}

function isSignable(provider: string, request: RouteRequest, execution: EvmExecution): boolean {
  const input = { inputToken: request.fromToken, inputAmountRaw: request.amountRaw }
  const cap = nativeSpendCap({
    chainId: request.fromChainId,
    ...input,
    declaredFeeRaw: execution.nativeFeeRaw,
  })
  // Whether a router really declares this spender takes a chain read, which waits until the route is chosen.
  const context = { ...input, owner: request.fromAddress, routerDeclaredSpender: execution.approval?.spender }
  return cap.ok && execution.tx.value <= cap.maxValue && !checkEvmExecution(provider, execution, context)
}

/** Its content is the Solana guard's to judge. */
export function solanaExecution(txBase64: unknown, nativeFeeRaw = 0n): RouteExecution {
  const text = asText(txBase64)
  return attempt(() => base64ToBytes(text))?.length
    ? { kind: 'solana', txBase64: text, ...(nativeFeeRaw > 0n && { nativeFeeRaw }) }
    : NO_EXECUTION
}

export function instructionsExecution(payer: string, instructions: unknown, tables: unknown): RouteExecution {
  const list = asList(instructions)
  const altAddresses = asList(tables)
  if (list.length === 0 || !list.every(isInstruction) || !altAddresses.every(isAddress)) return NO_EXECUTION
  return { kind: 'solana-instructions', instructions: list, altAddresses, payer }
}

function isInstruction(value: unknown): value is SolanaRouteInstruction {
  const { programId, keys, data } = asRecord(value)
  const isData = typeof data === 'string' && attempt(() => hexToBytes(data)) !== undefined
  return isAddress(programId) && isData && Array.isArray(keys) && keys.every(isAccount)
}

function isAccount(value: unknown): boolean {
  const { pubkey, isSigner, isWritable } = asRecord(value)
  return isAddress(pubkey) && typeof isSigner === 'boolean' && typeof isWritable === 'boolean'
}

function isAddress(value: unknown): value is string {
  return isSolanaAddress(asText(value))
}
