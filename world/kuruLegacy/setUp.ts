/*
 * Sets up five order books from the SDK's bytecode when Monad starts, each with a funded vault and
 * one round of maker quotes. The margin account and the router come first, because `open`
 * initializes every book with the one and lists it with the other. All orders, the opening quotes
 * as well as those of tests, are encoded with the book's ABI and sent through the router by
 * `asMaker`.
 */
import { createRequire } from 'node:module'

import { encodeFunctionData, parseUnits, toHex, zeroAddress, type Abi, type Address, type Hex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { addressFor, contractAt, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { asset, type Asset, type Grid, ladder, placeAssets, usdOf } from '#world/kuru/assets.ts'

const MARGIN_ACCOUNT = '0x2A68ba1833cDf93fa9Da1EEbd7F46242aD8E90c5'
const ROUTER = '0xd651346d7c789536ebf06dc72aE3C8502cd695CC'
/**
 * Dollars on each side of a vault, so base and quote start with equal worth.
 */
const VAULT_USD = 25_000

/**
 * `deployedBytecode` is the code as it stands on a chain, not the code that deploys it, which is
 * why it can go straight into `anvil_setCode`.
 */
const { abi, deployedBytecode } = createRequire(import.meta.url)(
  '@kuru-labs/kuru-sdk/abi/OrderBook.json',
) as { abi: Abi; deployedBytecode: Hex }

interface Book extends Grid {
  address: Address
  base: Asset
  quote: Asset
}

function book(base: string, quote: string, address: Address): Book {
  // MON costs little, so its prices need more decimal places: a tick is 0.000001 dollars there and
  // one cent in the other books.
  const grid =
    base === 'MON'
      ? { pricePrecision: 1e8, sizePrecision: 1e10 }
      : { pricePrecision: 1e4, sizePrecision: 1e8 }
  return { address, base: asset(base), quote: asset(quote), ...grid, tickSize: 100 }
}

const BOOKS = {
  'MON/USDC': book('MON', 'USDC', '0x065C9d28E428A0db40191a54d33d5b7c71a9C394'),
  'MON/AUSD': book('MON', 'AUSD', '0x131a2e70a5b31a517a74b8c567149bc294470da9'),
  'WETH/USDC': book('WETH', 'USDC', '0xa6aFD386135B7D41A6C40C525abC4A1019b0D132'),
  'cbBTC/USDC': book('cbBTC', 'USDC', '0x40c49f171202f91ff5d2fae34c22dd2bfdd22af0'),
  'WBTC/USDC': book('WBTC', 'USDC', addressFor('Kuru WBTC/USDC')),
}

export interface KuruLegacy {
  /** WBTC / USDC: the router knows it, the wallet's own list doesn't. */
  unlisted: Address
  /** A limit order of the maker. */
  trade: (market: keyof typeof BOOKS, side: 'buy' | 'sell', price: number, size: number) => Promise<void>
}

/** Kuru's earlier books as their published bytecode, over our margin account, router and vaults. Their quotes stand still. */
export function setUp({ onEvm, evm, market }: Ground): KuruLegacy {
  onEvm('monad', async (engine) => {
    await placeAssets(engine)
    await place(engine, MARGIN_ACCOUNT, contract('kuru/KuruMargin'))
    await place(engine, ROUTER, contract('kuru/KuruRouter'), [MARGIN_ACCOUNT])
    await engine.ask('anvil_setBalance', [ROUTER, toHex(10n ** 28n)])
    // The market is asked once for each book, at the start; later changes of the table don't reach
    // these quotes.
    for (const one of Object.values(BOOKS)) await open(engine, one, usdOf(market, one.base))
  })
  return {
    unlisted: BOOKS['WBTC/USDC'].address,
    trade: async (name, side, price, size) => {
      const { address, pricePrecision, sizePrecision } = BOOKS[name]
      // On MON/USDC a price of 0.02 and a size of 5 become 2000000 and 50000000000.
      const order = [Math.round(price * pricePrecision), BigInt(Math.round(size * sizePrecision)), false]
      await asMaker(
        await evm('monad').engine(),
        address,
        side === 'buy' ? 'addBuyOrder' : 'addSellOrder',
        order,
      )
    },
  }
}

const asMaker = (engine: Engine, address: Address, functionName: string, args: readonly unknown[]) =>
  engine.write('kuru/KuruRouter', ROUTER, 'trade', [address, encodeFunctionData({ abi, functionName, args })])

async function open(engine: Engine, one: Book, usd: number): Promise<void> {
  const { address, base, quote, pricePrecision, sizePrecision, tickSize } = one
  // Converts dollars into size units at the opening price. With MON at 0.02, one dollar is 50 MON
  // or 500000000000 units.
  const sizeWorth = (dollars: number) => BigInt(Math.round((dollars / usd) * sizePrecision))
  const [baseIsCoin, takerBps, makerBps, vaultSpread] = [base.address === zeroAddress, 3n, 1n, 100n]
  // A book is made to stand behind a proxy, so it takes the finished code and no constructor.
  await engine.ask('anvil_setCode', [address, deployedBytecode])
  // Code set directly leaves the storage empty, so this call must come before the book is listed
  // or quoted.
  await contractAt(engine, address, abi).write('initialize', [
    FAUCET,
    baseIsCoin ? 1 : 0,
    base.address,
    base.decimals,
    quote.address,
    quote.decimals,
    MARGIN_ACCOUNT,
    sizePrecision,
    pricePrecision,
    tickSize,
    sizeWorth(1),
    sizeWorth(1_000_000),
    takerBps,
    makerBps,
    addressFor(`vault of ${address}`),
    vaultSpread,
    zeroAddress,
  ])
  // Six decimal places keep the text plain for `parseUnits`. At 100000 dollars for a bitcoin with
  // 8 decimals, the base side is 0.25 or 25000000 units.
  const amounts = [
    parseUnits((VAULT_USD / usd).toFixed(6), base.decimals),
    parseUnits(String(VAULT_USD), quote.decimals),
  ]
  await engine.write('kuru/KuruRouter', ROUTER, 'list', [address, base.address, quote.address, ...amounts])
  // `flatMap` flattens one level only, which leaves four lists in the order that the call takes:
  // buy prices, buy sizes, sell prices, sell sizes.
  const sides = [true, false].flatMap((isBuy) => {
    const levels = ladder(usd, isBuy, one)
    return [levels.map(({ price }) => price), levels.map(({ size }) => size)]
  })
  await asMaker(engine, address, 'batchUpdate', [...sides, [], true])
}
