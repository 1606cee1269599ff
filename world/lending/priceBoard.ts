import { type Address, encodeAbiParameters, keccak256, toHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { TOKENS, type TokenPlace, tokenOn } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

export type LentToken = Pick<TokenPlace, 'symbol' | 'address' | 'decimals'>

export const PRICE_BOARD = addressFor('PriceBoard')

export const monadToken = (symbol: string): LentToken => tokenOn('monad', symbol)

/** The one oracle of all lending markets. It follows the market table, so `world.price` moves every loan's health. */
export function priceBoard({ onEvm, evm, every, market }: Ground) {
  const prices = new Map<Address, () => number | undefined>()
  for (const { address, symbol } of TOKENS['monad'] ?? []) prices.set(address, () => market.usd(symbol))

  // Storage writes need no block, so they also work while mining is paused.
  const write = (engine: Engine) =>
    engine.many(
      [...prices].map(([token, usd]) => {
        const slot = keccak256(encodeAbiParameters([{ type: 'address' }, { type: 'uint256' }], [token, 0n]))
        return [
          'anvil_setStorageAt',
          [PRICE_BOARD, slot, toHex(Math.round((usd() ?? 0) * 1e8), { size: 32 })],
        ]
      }),
    )
  let placed = false
  onEvm('monad', async (engine) => {
    await place(engine, PRICE_BOARD, contract('lending/PriceBoard'))
    await write(engine)
    placed = true
  })
  const follow = () => evm('monad').prepare(write)
  market.onSet(follow)
  every(30_000, () => placed && follow())

  return {
    /** Gives a token of another feature its price in dollars. Call it in the set-up, before the chain starts. */
    list: (token: Address, usd: () => number | undefined) => void prices.set(token, usd),
  }
}
