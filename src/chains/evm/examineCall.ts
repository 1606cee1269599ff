import { call as dryRun, estimateGas, getBalance, getBlock, getChainId } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'

import { evmClient } from './evmClient.ts'
import { type TransactionFees, feeCap, networkFees, transactionFees } from './networkFees.ts'
import { lastSent, nextNonce } from './nextNonce.ts'
import { revertReason } from './revertReason.ts'

/** What an account wants to have done. Gas and fees are filled in unless they are given. */
export type EvmCall = {
  readonly to: Hex
  readonly value?: bigint
  readonly data?: Hex
  readonly gas?: bigint
} & (TransactionFees | { readonly type?: undefined; readonly gasPrice?: undefined })

/** A call with everything that a signature covers. */
export type EvmTransaction = {
  readonly chainId: number
  readonly to: Hex
  readonly value: bigint
  readonly data?: Hex
  readonly nonce: number
  readonly gas: bigint
} & TransactionFees

export interface ExaminedCall {
  /** Missing when the network couldn't say what the call takes; `fault` is why. */
  readonly transaction?: EvmTransaction
  readonly fault?: unknown
  /** The contract would refuse: its own words, or "". */
  readonly revert?: string
  /** The sender's native coin in base units. Missing when it couldn't be read. */
  readonly balance?: bigint
  /** The most that the call can take of it: its value and its fee. */
  readonly need: bigint
}

export interface ExamineOptions {
  /** Takes the place of an earlier transaction instead of the next free one. */
  readonly nonce?: number | undefined
}

export const PLAIN_TRANSFER_GAS = 21_000n
const LAG_TRIES = 4
const LAG_PAUSE_MS = 1000

/** Asks the network everything about a call at once, without sending anything. Never throws for what a node says. */
export async function examineCall(
  chain: ChainDescriptor,
  from: Hex,
  call: EvmCall,
  options: ExamineOptions = {},
): Promise<ExaminedCall> {
  for (let tries = 1; ; tries++) {
    const examined = await ask(chain, from, call, options)
    // What an approval a moment ago made possible, a node that hasn't seen it yet still refuses.
    const maybeBehind = examined.revert !== undefined && (await lastSent(chain, from)) !== undefined
    if (!maybeBehind || tries === LAG_TRIES) return examined
    await pause(LAG_PAUSE_MS)
  }
}

async function ask(
  chain: ChainDescriptor,
  from: Hex,
  call: EvmCall,
  { nonce }: ExamineOptions,
): Promise<ExaminedCall> {
  const client = evmClient(chain)
  const { to, value = 0n, data } = call
  const request = { account: from, to, value, ...(data && { data }) }
  const offered = feesOf(call)
  const [serves, tried, gas, fees, number, balance, asked] = await Promise.allSettled([
    getChainId(client),
    dryRun(client, request),
    call.gas ?? estimateGas(client, { ...request, prepare: false }).then(withMargin),
    offered ?? networkFees(client).then(transactionFees),
    nonce ?? nextNonce(chain, from),
    getBalance(client, { address: from }),
    offered && getBlock(client),
  ])
  const limit = gas.status === 'fulfilled' ? gas.value : PLAIN_TRANSFER_GAS
  const cap = fees.status === 'fulfilled' ? feeCap(fees.value) : 0n
  const known = {
    need: value + limit * cap,
    ...(balance.status === 'fulfilled' && { balance: balance.value }),
  }

  if (serves.status === 'fulfilled' && serves.value !== client.chain.id) {
    const fault = new Error(`The RPC address serves chain ${serves.value}, not ${chain.name}.`)
    return { ...known, fault }
  }
  const revert = [tried, gas].map((one) => one.status === 'rejected' && revertReason(one.reason))
  const refused = revert.find((reason) => typeof reason === 'string')
  if (typeof refused === 'string') return { ...known, revert: refused }
  if (tried.status === 'rejected') return { ...known, fault: tried.reason }
  if (gas.status === 'rejected') return { ...known, fault: gas.reason }
  if (fees.status === 'rejected') return { ...known, fault: fees.reason }
  if (number.status === 'rejected') return { ...known, fault: number.reason }
  // Fees may have risen while somebody read the review. What offers less than blocks ask for would only wait.
  if (asked.status === 'fulfilled' && cap < (asked.value?.baseFeePerGas ?? 0n))
    return { ...known, fault: new Error('max fee per gas less than block base fee') }
  return {
    ...known,
    transaction: {
      chainId: client.chain.id,
      to,
      value,
      ...(data && { data }),
      nonce: number.value,
      gas: gas.value,
      ...fees.value,
    },
  }
}

/** Until the call is in a block, what it touches can change and cost a little more. */
function withMargin(estimate: bigint): bigint {
  return estimate <= PLAIN_TRANSFER_GAS ? PLAIN_TRANSFER_GAS : (estimate * 12n) / 10n
}

function feesOf(call: EvmCall): TransactionFees | undefined {
  if (call.type === 'eip1559') {
    const { type, maxFeePerGas, maxPriorityFeePerGas } = call
    return { type, maxFeePerGas, maxPriorityFeePerGas }
  }
  return call.gasPrice === undefined ? undefined : { gasPrice: call.gasPrice }
}
