/*
 * Builds the Kuru venue when Monad starts and keeps a maker's quotes near the market table.
 * `placeVenue` puts the contracts in place, then `quote` sets each base token's price in the
 * limiter and posts sixteen orders to its book. `quotedAt` remembers the price behind those
 * orders; market changes and a timer compare against it and quote again after a large enough move.
 * Tests trade through a second account, so their orders stay apart from the maker's.
 */
import { parseUnits, toHex, type Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { addressFor, place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'

import { asset, type Asset, type Grid, ladder, placeAssets, usdOf } from './assets.ts'

const ACCOUNT_CORE = '0x264123a9B96Cc1193944cC25C188f1bD3dFa670e'
const LIMITER = '0xF059F4AAb49Bd3AFB62134145EeAF38Fe103F0eA'
const MAKER = addressFor('KuruMaker')
const STRANGER = addressFor('KuruStranger')
/** The maker quotes anew once the market has moved by this share, and so fills whatever rests in its way. */
const DRIFT = 0.005

interface Book extends Grid {
  address: Address
  base: Asset
}

/**
 * With the default precision a tick of 100 is one cent (100 / 1e4); for MON at 1e8 it is 0.000001
 * dollars.
 */
function book(symbol: string, address: Address, pricePrecision = 1e4, sizePrecision = 1e8): Book {
  return { address, base: asset(symbol), pricePrecision, sizePrecision, tickSize: 100 }
}

const BOOKS = {
  MON: book('MON', '0xc9dE998e272d59a19CEA3783C8dd44f87A86405D', 1e8, 1e2),
  WETH: book('WETH', '0x8121EE960066e4344A213F9aC7502395502aEe7a'),
  cbBTC: book('cbBTC', '0xAE8E0cf4A9ff696b5f6EC0B1339200EB4c09E422'),
  XAUt0: book('XAUt0', '0x9d29630Ae2DCf02cB0Cf05e17F45D95f01f15798', 1e4, 1e6),
  NVDAx: book('NVDAx', '0xf3FB2ec6ffb2A24506769bfaA3aD9B1EeB7D41Eb'),
  TSLAx: book('TSLAx', '0xf884c7631a7150F28c139a3A9f8B669258b5b285'),
  SPYx: book('SPYx', '0xBb180c8B6D3eE0b4316B224C53B80dC4e354d24F'),
  QQQx: book('QQQx', '0xEdf008258139ee23cf2bDB9C360f69131dC72708'),
  EWYx: book('EWYx', '0xED3727e833200c849fbd18e15eD0D091c9B0F3aF'),
}

export interface Kuru {
  /** A stranger's limit order, which takes the place of their earlier one. */
  trade: (base: keyof typeof BOOKS, side: 'buy' | 'sell', price: number, size: number) => Promise<void>
  /** The shared withdrawal capacity; it refills from there. */
  setCapacity: (usd: number) => Promise<void>
}

/** Kuru's current protocol on Monad: nine books that match, with a maker who follows the market table. */
export function setUp({ onEvm, evm, every, market }: Ground): Kuru {
  const quotedAt = new Map<Book, number>()
  const quote = async (engine: Engine, one: Book) => {
    const usd = usdOf(market, one.base)
    await setPrice(engine, one.base, usd)
    const orders = [true, false].flatMap((isBuy) =>
      ladder(usd, isBuy, one).map((level) => input(isBuy, level)),
    )
    await engine.write('kuru/KuruTrader', MAKER, 'quote', [one.address, orders])
    quotedAt.set(one, usd)
  }
  onEvm('monad', async (engine) => {
    await placeVenue(engine)
    for (const one of Object.values(BOOKS)) await quote(engine, one)
  })
  const follow = () =>
    evm('monad').prepare(async (engine) => {
      // Without automine a transaction isn't mined as it comes in, so the maker pauses. The timer
      // catches up once automine is on again.
      if (!(await engine.ask<boolean>('anvil_getAutomine'))) return
      // Measured from the last quote, not the last market change, so small moves add up. Quoted at
      // 100, the maker stays at 100.4 and quotes anew at 100.6.
      for (const [one, usd] of quotedAt)
        if (Math.abs(usdOf(market, one.base) / usd - 1) > DRIFT) await quote(engine, one)
    })
  market.onSet(follow)
  // The map is empty until the first book is quoted, so the timer does nothing before that.
  every(30_000, () => quotedAt.size > 0 && follow())

  const write = async (...call: Parameters<Engine['write']>) => {
    await (await evm('monad').engine()).write(...call)
  }
  return {
    trade: (base, side, price, size) => {
      const { address, pricePrecision, sizePrecision } = BOOKS[base]
      // Rounds to whole book units but, unlike `ladder`, not to the tick. On WETH a price of
      // 3000.5 becomes 30005000.
      const order = {
        price: Math.round(price * pricePrecision),
        size: BigInt(Math.round(size * sizePrecision)),
      }
      return write('kuru/KuruTrader', STRANGER, 'quote', [address, [input(side === 'buy', order)]])
    },
    // A dollar of capacity is 10^36 here, whereas `setPrice` passes a dollar as 10^18.
    setCapacity: (usd) => write('kuru/KuruLimiter', LIMITER, 'setCapacity', [parseUnits(String(usd), 36)]),
  }
}

const input = (isBuy: boolean, { price, size }: { price: number; size: bigint }) => [
  isBuy ? 0 : 1,
  size,
  price,
  0,
  0,
  0,
]

function setPrice(engine: Engine, { address, decimals }: Asset, usd: number) {
  // `toFixed` avoids exponent notation such as "1e-7", which `parseUnits` can't read. A price of
  // 0.0213 goes out as 21300000000000000.
  return engine.write('kuru/KuruLimiter', LIMITER, 'setPrice', [
    address,
    decimals,
    parseUnits(usd.toFixed(9), 18),
  ])
}

async function placeVenue(engine: Engine): Promise<void> {
  const books = Object.values(BOOKS)
  const usdc = asset('USDC')
  await placeAssets(engine)
  await place(engine, LIMITER, contract('kuru/KuruLimiter'))
  await setPrice(engine, usdc, 1)
  // The books' addresses are fixed in advance, so the core can be told of them before they are
  // placed below.
  await place(engine, ACCOUNT_CORE, contract('kuru/KuruAccountCore'), [
    LIMITER,
    books.map(({ address }) => address),
  ])
  for (const trader of [MAKER, STRANGER]) {
    await place(engine, trader, contract('kuru/KuruTrader'), [ACCOUNT_CORE])
    // 10^28 wei, which is ten billion MON.
    await engine.ask('anvil_setBalance', [trader, toHex(10n ** 28n)])
  }
  for (const { address, base, pricePrecision, sizePrecision, tickSize } of books) {
    // Base token units in one size unit: 10^18 / 10^8 = 10^10 for WETH, and 1 for cbBTC. A size
    // precision above the token's own would make this 0.
    const multiplier = 10n ** BigInt(base.decimals) / BigInt(sizePrecision)
    const grid = [pricePrecision, sizePrecision, tickSize]
    await place(engine, address, contract('kuru/KuruBook'), [
      ACCOUNT_CORE,
      base.address,
      usdc.address,
      multiplier,
      ...grid,
    ])
  }
}
