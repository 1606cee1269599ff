import { encodeFunctionData, toHex, type Address, type Hex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'

/** A contract of the social layer, and what is called on it. */
export interface CallAs {
  to: Address
  /** Its source: `social/Editions`. */
  source: string
  functionName: string
  args: readonly unknown[]
  value?: bigint
}

/** More than any of these calls needs. An estimate misses what a pool writes only in the next second. */
const GAS = toHex(9_000_000)

/** Sends a transaction as anybody, who gets the coins for it, and waits until it is in a block. */
export async function callAs(engine: Engine, from: Address, call: CallAs): Promise<void> {
  const { to, source, functionName, args, value = 0n } = call
  const data = encodeFunctionData({ abi: contract(source).abi, functionName, args })
  await engine.many([
    ['anvil_impersonateAccount', [from]],
    ['anvil_setBalance', [from, '0x56bc75e2d63100000']],
  ])
  const sent = { from, to, data, value: toHex(value), gas: GAS }
  const { status } = await engine.ask<{ status: Hex }>('eth_sendTransactionSync', [sent])
  if (status !== '0x1') throw new Error(`${functionName} of ${source} was reverted`)
}
