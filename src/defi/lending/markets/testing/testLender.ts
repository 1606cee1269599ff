import { erc20Abi, type Address } from 'viem'
import { readContract } from 'viem/actions'
import { afterAll } from 'vitest'

import { evmClient } from '#chains/evm/evmClient.ts'
import { testWallet } from '#chains/testing/testWallet.ts'
import type { FeatureName } from '#world/features.ts'
import { monadToken } from '#world/lending/priceBoard.ts'
import { createWorld } from '#world/world.ts'

export async function lendingWorld(...features: FeatureName[]) {
  const world = await createWorld({ with: features })
  afterAll(() => world.close())
  const { origin } = await world.listen()
  for (const [symbol, usd] of Object.entries({ MON: 0.04, ETH: 3_000, USDC: 1, AUSD: 1 }))
    world.price(symbol, usd)

  const someoneWith = async (holds: Readonly<Record<string, string>>) => {
    const { address, ...lender } = await testWallet({ world, origin }, { network: 'monad' })
    for (const [symbol, amount] of Object.entries(holds)) await world.fund('monad', address, amount, symbol)
    const client = evmClient(lender.chain)
    const token = (symbol: string) => ({ abi: erc20Abi, address: monadToken(symbol).address })
    return {
      lender,
      address,
      client,
      balance: (symbol: string) =>
        readContract(client, { ...token(symbol), functionName: 'balanceOf', args: [address] }),
      allowance: (symbol: string, spender: Address) =>
        readContract(client, { ...token(symbol), functionName: 'allowance', args: [address, spender] }),
    }
  }
  return { world, someoneWith }
}

export function found<Value>(value: Value | undefined | null): Value {
  if (value === undefined || value === null) throw new Error('It is not there.')
  return value
}

export const refusal = (sentence: string) => ({ is: 'unsent', error: { message: sentence } })
