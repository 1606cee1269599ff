import type { Ground } from '#world/ground.ts'
import type { Wire } from '#world/service.ts'

import { createAccounts } from './Account.ts'
import { type Kind, type Signature, must, verified } from './helloTradeSigned.ts'
import { listed, usdText } from './listed.ts'

export type Venue = ReturnType<typeof createVenue>

/** What HelloTrade's REST paths and sockets share. */
export function createVenue({ market }: Ground) {
  const accounts = createAccounts()
  const rows: [symbol: string, maxLeverage: number, sizeDecimals: number, usd?: number][] = [
    ['BTC', 40, 5],
    ['ETH', 25, 4],
    ['SOL', 20, 2],
    ['TSLA', 10, 3],
    ['NVDA', 20, 3],
    ['AMZN', 10, 3, 232.38],
    ['SPY', 50, 3],
    ['QQQ', 50, 3, 612.4],
    ['EWY', 10, 2, 91.2],
    ['XAU', 20, 4, 4188.5],
    ['XAG', 20, 2, 51.3],
  ]
  const venue = {
    accounts,
    markets: rows.map((row) => listed(market, ...row)),
    /** By symbol; any other market is trading. */
    statuses: new Map([['EWY', 'Closed']]),
    /** Addresses in lower case. */
    invited: new Set<string>(),
    isRegionBlocked: false,
    refusesTriggers: false,
    /** The next order is carried out, and the line breaks before the answer. */
    dropsNextAnswer: false,
    /** Every open socket, with the address that has logged in on it. */
    wires: new Map<Wire, string | undefined>(),
    dropSockets: () => {
      for (const wire of venue.wires.keys()) wire.close()
    },
    /** Checks a signature, and uses its nonce up. */
    accept: async (kind: Kind, signature: Signature) => {
      const { signer, message } = await verified(kind, signature)
      const account = accounts.of(signer)
      must(venue.invited.has(signer.toLowerCase()), 'This wallet has no access')
      // One millisecond may hold two different messages.
      must(account.takeNonce(signature.payload), 'Nonce already used')
      return { signer, message, account }
    },
    summary: (address: string) => {
      const account = accounts.of(address)
      return {
        time: market.now(),
        withdrawable: usdText(account.free),
        marginSummary: { accountValue: usdText(account.equity) },
        assetPositions: account.positions.map((one) => ({
          instrument: one.market.symbol,
          szi: String(one.size),
          entryPx: String(one.entry),
          leverage: one.leverage,
          liquidationPx: one.liquidation > 0 ? usdText(one.liquidation) : '',
          marginUsed: usdText(one.margin),
          positionValue: usdText(one.notional),
          unrealizedPnl: usdText(one.pnl),
          returnOnEquity: one.pnl / one.margin,
          marginMode: 'Cross',
        })),
      }
    },
    /** An execution report if there is one, then the summary. */
    tell: (address: string, report?: object) => {
      for (const [wire, owner] of venue.wires) {
        if (owner !== address.toLowerCase()) continue
        if (report) wire.send(JSON.stringify({ type: 'executionReport', ...report }))
        wire.send(JSON.stringify({ type: 'accountSummary', ...venue.summary(address) }))
      }
    },
  }
  return venue
}
