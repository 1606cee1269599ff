import { formatEther, parseAbi, parseEventLogs, zeroAddress, type Address, type RpcLog } from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import type { IndexedToken } from '#world/market/nadfun.ts'
import type { Market } from '#world/market/table.ts'
import { CURVE, curveAt, OPENING } from './contracts.ts'
import type { Uploads } from './uploads.ts'

const EVENTS = parseAbi([
  'event Opened(address indexed token, address indexed creator, uint8 version, string tokenURI, uint256 at)',
  'event Trade(address indexed token, bool isBuy, uint256 mon, uint256 tokens, uint256 monReserve, uint256 tokenReserve, uint256 at)',
  'event Transfer(address indexed from, address indexed to, uint256 value)',
])

const whole = (raw: bigint) => Number(formatEther(raw))

/** Every token of the launchpad, from the chain's logs. `agesMs` makes the seeded ones older than the chain. */
export async function indexTokens(
  engine: Engine,
  market: Market,
  uploads: Uploads,
  agesMs: ReadonlyMap<string, number>,
): Promise<IndexedToken[]> {
  const logsOf = (address: Address) => engine.ask<RpcLog[]>('eth_getLogs', [{ address, fromBlock: '0x0' }])
  const logs = await logsOf(CURVE)
  const opened = parseEventLogs({ abi: EVENTS, eventName: 'Opened', logs })
  return Promise.all(
    opened.map(async ({ args: { token, creator, version, tokenURI, at } }): Promise<IndexedToken> => {
      const [name, symbol, { graduated, pair }, transfers] = await Promise.all([
        engine.read<string>('Token', token, 'name'),
        engine.read<string>('Token', token, 'symbol'),
        curveAt(engine).read<{ graduated: boolean; pair: Address }>('getCurve', [token]),
        logsOf(token),
      ])
      const trades = parseEventLogs({ abi: EVENTS, eventName: 'Trade', args: { token }, logs }).map(
        ({ args, transactionHash }) => ({
          hash: transactionHash,
          at: Number(args.at) * 1_000,
          isBuy: args.isBuy,
          tokens: whole(args.tokens),
          mon: whole(args.mon),
          monReserve: whole(args.monReserve),
          price: whole(args.monReserve) / whole(args.tokenReserve),
        }),
      )
      const openedAt = Number(at) * 1_000
      const last = trades.at(-1)
      const holders = holdersOf(transfers, [zeroAddress, CURVE, pair])
      // Before the chain began, a seeded token's price follows the shape of the market table.
      const shape = (time: number) => market.usd(symbol, time) ?? 1
      const monPrice = (time: number) =>
        time < openedAt && last && agesMs.has(symbol)
          ? (last.price * shape(time)) / shape(openedAt)
          : (trades.findLast((trade) => trade.at <= time + 1_000)?.price ?? OPENING.mon / OPENING.tokens)
      return {
        address: token,
        name,
        symbol,
        version: version === 1 ? 'V1' : 'V2',
        graduated,
        creator,
        createdAt: openedAt - (agesMs.get(symbol) ?? 0),
        metadata: uploads.metadataAt(tokenURI) ?? {},
        monPrice,
        reserveMon: last ? last.monReserve - (graduated ? 0 : OPENING.mon) : 0,
        supply: OPENING.tokens,
        holderCount: holders.length,
        holders,
        swaps: trades,
      }
    }),
  )
}

function holdersOf(logs: RpcLog[], venues: readonly Address[]): IndexedToken['holders'] {
  const balances = new Map<Address, bigint>()
  for (const { args } of parseEventLogs({ abi: EVENTS, eventName: 'Transfer', logs })) {
    balances.set(args.from, (balances.get(args.from) ?? 0n) - args.value)
    balances.set(args.to, (balances.get(args.to) ?? 0n) + args.value)
  }
  return [...balances]
    .filter(([address, balance]) => balance > 0n && !venues.includes(address))
    .map(([address, balance]) => ({ address, balance: whole(balance) }))
}
