import { randomInt } from 'node:crypto'

import { encodeAbiParameters, keccak256, maxUint256, stringToHex, toHex, type Address, type Hex } from 'viem'
import { privateKeyToAccount } from 'viem/accounts'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { place } from '#world/evm/place.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import type { Service } from '#world/service.ts'
import { amountFor, assetOf, lessShare, usdOf } from './assets.ts'
import { RFQ_CONTRACT, SERVICE_FEE } from './providers.ts'

type Wanted = Record<'tokenIn' | 'tokenOut' | 'taker', Address> & { amountIn: string }

const MAKERS = [45, 35].map((spreadBps) => ({
  spreadBps,
  account: privateKeyToAccount(keccak256(stringToHex(`market maker ${spreadBps}`))),
}))
/** What the makers hold, the coin wrapped. */
const STOCK = ['WMON', 'USDC', 'AUSD']
const QUOTE_SECONDS = 90
const SLOTS = { balances: 1n, allowances: 2n }

const DOMAIN = { name: 'ZelvarRFQ', version: '1', chainId: 143, verifyingContract: RFQ_CONTRACT }
const TYPES = {
  Quote: [
    ...['maker', 'taker', 'tokenIn', 'tokenOut'].map((name) => ({ name, type: 'address' })),
    ...['amountIn', 'amountOut', 'expiry', 'nonce'].map((name) => ({ name, type: 'uint256' })),
  ],
}

/** The settlement contract, and makers who hold their stock and have approved it. */
export async function placeRfq(engine: Engine, wrapped: Address): Promise<void> {
  await place(engine, RFQ_CONTRACT, contract('routes/ZelvarRfq'), [wrapped, SERVICE_FEE.evm])
  const keyOf = (holder: Address, slot: bigint) =>
    keccak256(encodeAbiParameters([{ type: 'address' }, { type: 'uint256' }], [holder, slot]))
  const store = (token: Address, key: Hex, value: bigint) =>
    ['anvil_setStorageAt', [token, key, toHex(value, { size: 32 })]] as const
  const tokens = (TOKENS['monad'] ?? []).filter(({ symbol }) => STOCK.includes(symbol))
  await engine.many(
    tokens.flatMap(({ address: token, decimals }) =>
      MAKERS.flatMap(({ account: { address } }) => [
        store(token, keyOf(address, SLOTS.balances), 10n ** BigInt(decimals + 9)),
        store(token, keyOf(RFQ_CONTRACT, BigInt(keyOf(address, SLOTS.allowances))), maxUint256),
      ]),
    ),
  )
}

/** The backend's collector of maker quotes. */
export function rfq({ market, clock }: Ground): Service {
  return async ({ method, path, body }) => {
    if (method !== 'POST' || path !== '/quote') return undefined
    const wanted = JSON.parse(body) as Wanted
    const [from, to] = [assetOf(143, wanted.tokenIn), assetOf(143, wanted.tokenOut)]
    const isStocked = [from, to].every((asset) => asset && (!asset.address || STOCK.includes(asset.symbol)))
    if (!from || !to || !isStocked) return Response.json({ quotes: [] })
    const fair = amountFor(market, to, usdOf(market, from, BigInt(wanted.amountIn)))
    const quotes = MAKERS.map(async ({ account, spreadBps }) => {
      const quote = {
        ...wanted,
        maker: account.address,
        amountOut: String(lessShare(fair, spreadBps)),
        expiry: String(Math.floor(clock.now() / 1_000) + QUOTE_SECONDS),
        nonce: String(randomInt(2 ** 47)),
      }
      const signature = await account.signTypedData({
        domain: DOMAIN,
        types: TYPES,
        primaryType: 'Quote',
        message: quote,
      })
      return { quote, signature }
    })
    return Response.json({ quotes: await Promise.all(quotes) })
  }
}
