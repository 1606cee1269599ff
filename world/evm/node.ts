import { setTimeout } from 'node:timers/promises'

import {
  hexToBytes,
  keccak256,
  parseTransaction,
  recoverTransactionAddress,
  toHex,
  type Hex,
  type TransactionSerializable,
  type TransactionSerialized,
} from 'viem'

import { Refusal, type Call } from '#world/jsonRpc.ts'
import type { Network } from '#world/networks.ts'
import type { Engine } from './engine.ts'
import { sendOnMonad } from './monadReserve.ts'

/** Public nodes serve these families of methods and no others: a wallet that needs more would fail outside. */
const PUBLIC = /^(eth|net|web3|debug|trace)_/
const PRIVATE =
  /^eth_(accounts|sendTransaction|sendUnsignedTransaction|sign|signTransaction|signTypedData\w*|coinbase|mining|hashrate)$/

/** What the engine says, and how the nodes that serve the public say it: wallets decide by the text. */
const WORDING: readonly (readonly [RegExp, string])[] = [
  [/transaction already imported/i, 'already known'],
  [/^Insufficient funds for gas \* price \+ value/i, 'insufficient funds for gas * price + value'],
  [/max fee per gas less than block base fee/i, 'max fee per gas less than block base fee'],
  [/^intrinsic gas too low/i, 'intrinsic gas too low'],
  [/^intrinsic gas too high/i, 'exceeds block gas limit'],
]

/** Answers a call as a public node does. The engine is milder in places where the difference costs money. */
export async function askNode(
  engine: Engine,
  { method, params }: Call,
  { id, baseFee }: Network,
): Promise<unknown> {
  if (!PUBLIC.test(method) || PRIVATE.test(method))
    throw new Refusal(-32601, `the method ${method} does not exist/is not available`)
  // Monad's nodes have it switched off.
  if (id === 'monad' && method === 'eth_simulateV1') throw new Refusal(-32601, 'Method not supported')
  if (method === 'eth_estimateGas') await refusePoorSender(engine, params[0])
  if (method === 'eth_sendRawTransaction') {
    refuseBelowCalldataFloor(params[0])
    await refuseCheapReplacement(engine, params[0])
  }
  try {
    if (method === 'eth_sendRawTransaction') return await sendRaw(engine, id, params[0] as Hex)
    return withLeastFee(method, await engine.ask(method, params), baseFee)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    const { code, message, data } = error
    const told = WORDING.find(([said]) => said.test(message))?.[1] ?? message
    throw new Refusal(code === -32003 ? -32000 : code, told, data)
  }
}

/** Also for services that send transactions of their own. */
export function sendRaw(engine: Engine, network: string, raw: Hex): Promise<unknown> {
  const send = async () => {
    const hash = await engine.ask('eth_sendRawTransaction', [raw])
    await untilMined(engine, hash)
    return hash
  }
  return network === 'monad' ? sendOnMonad(engine, raw, send) : send()
}

/**
 * Of blocks that are made at once only the first has the network's base fee. What is priced by a later one, which has less,
 * would be refused by the next block.
 */
function withLeastFee(method: string, answer: unknown, least: bigint): unknown {
  const lift = (fee: Hex) => (BigInt(fee) < least ? toHex(least) : fee)
  if (method === 'eth_gasPrice') return lift(answer as Hex)
  const { baseFeePerGas } = (answer ?? {}) as { baseFeePerGas?: Hex }
  if (!method.startsWith('eth_getBlockBy') || !baseFeePerGas) return answer
  return { ...(answer as object), baseFeePerGas: lift(baseFeePerGas) }
}

/** The block comes milliseconds after the answer. Who looks for the receipt in between looks again only much later. */
async function untilMined(engine: Engine, hash: unknown): Promise<void> {
  for (let look = 0; look < 10; look++) {
    const [receipt, isMining] = await engine.many([
      ['eth_getTransactionReceipt', [hash]],
      ['anvil_getAutomine', []],
    ])
    if (receipt || !isMining) return
    await setTimeout(2)
  }
}

async function refusePoorSender(engine: Engine, call: unknown): Promise<void> {
  const { from, value } = (call ?? {}) as { from?: Hex; value?: Hex }
  if (!from || !value) return
  if (BigInt(value) > BigInt(await engine.ask<Hex>('eth_getBalance', [from, 'latest'])))
    throw new Refusal(-32000, `insufficient funds for transfer: address ${from}`)
}

/** EIP-7623. Anvil answers such a transaction with its hash and then drops it. */
function refuseBelowCalldataFloor(raw: unknown): void {
  let sent: TransactionSerializable
  try {
    sent = parseTransaction(raw as TransactionSerialized)
  } catch {
    return // anvil has its own words for bytes that are no transaction
  }
  const { gas = 0n, data = '0x' } = sent
  const floor = hexToBytes(data).reduce((sum, byte) => sum + (byte === 0 ? 10 : 40), 21_000)
  if (data !== '0x' && gas < floor)
    throw new Refusal(-32000, `insufficient gas for floor data gas cost: gas ${gas}, minimum needed ${floor}`)
}

interface Waiting {
  hash: Hex
  gasPrice?: Hex
  maxFeePerGas?: Hex
  maxPriorityFeePerGas?: Hex
}

/** A replacement has to offer a tenth more than what waits, in its fee and in its tip. */
async function refuseCheapReplacement(engine: Engine, raw: unknown): Promise<void> {
  const pool = await engine.ask<{ pending: Record<Hex, Record<string, Waiting>> }>('txpool_content')
  if (Object.keys(pool.pending).length === 0) return
  const sent = await readSent(raw as TransactionSerialized).catch(() => undefined)
  const sender = Object.entries(pool.pending).find(([address]) => address.toLowerCase() === sent?.from)
  const old = sent && sender?.[1][String(sent.nonce ?? 0)]
  if (!old || old.hash === sent.hash) return
  const enough = (offered: bigint | undefined, before: Hex | undefined) =>
    (offered ?? 0n) * 10n >= BigInt(before ?? 0) * 11n
  const fee = enough(sent.maxFeePerGas ?? sent.gasPrice, old.maxFeePerGas ?? old.gasPrice)
  const tip = enough(sent.maxPriorityFeePerGas ?? sent.gasPrice, old.maxPriorityFeePerGas ?? old.gasPrice)
  if (!fee || !tip) throw new Refusal(-32000, 'replacement transaction underpriced')
}

async function readSent(serializedTransaction: TransactionSerialized) {
  const from = await recoverTransactionAddress({ serializedTransaction })
  return {
    ...parseTransaction(serializedTransaction),
    hash: keccak256(serializedTransaction),
    from: from.toLowerCase(),
  }
}
