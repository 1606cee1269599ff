/*
 * Builds the coin, rule, portfolio and host that order tests start from. The host's default
 * portfolio is made with the same row and portfolio helpers that tests can call themselves, and
 * its notifications land in two arrays that are returned beside it.
 */
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { OrdersHost } from '#orders/engine/ordersHost.ts'
import { newRule, type OrderRule, type OrderSubject, type RuleFields } from '#orders/rules/core/orderRule.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

export const CHOG: OrderSubject = {
  venue: 'spot',
  chainId: 'monad',
  token: '0x350035555E10d9AfAF1566AaebfCeD5BA6C27777',
  symbol: 'CHOG',
  decimals: 18,
}

export const ruleOf = (fields: RuleFields, subject = CHOG): OrderRule =>
  newRule('r1', '0xAB', subject, 'user', 0, fields)

export function rowOf({ chainId, token: address, symbol, decimals }: OrderSubject, ui: number): PortfolioRow {
  // The whole units are scaled to the coin's smallest ones: 3 with 18 decimals becomes 3 followed
  // by 18 zeros. BigInt throws on a fraction, so `ui` must be a whole number. The dollar value
  // assumes 2 per coin, so 3 coins are worth 6.
  const raw = BigInt(ui) * 10n ** BigInt(decimals)
  return { chainId, token: { chainId, address, symbol, decimals }, ui, raw, usd: ui * 2 } as PortfolioRow
}

export const portfolioOf = (rows: readonly PortfolioRow[]): Portfolio =>
  ({ rows, chainErrors: [] }) as unknown as Portfolio

/** A host that holds 3 CHOG and writes down what it is told. */
export function testHost(owner: string, changes: Partial<OrdersHost> = {}) {
  const told: string[] = []
  const proposed: unknown[] = []
  const host: OrdersHost = {
    account: { evmAddress: owner } as WalletAccount,
    portfolio: () => portfolioOf([rowOf(CHOG, 3)]),
    // A notification that brings an action adds to both arrays, others only to `told`. A test that
    // passes its own `notify` leaves both empty.
    notify: (title, body, _, hit) => {
      told.push(`${title} — ${body}`)
      if (hit?.action) proposed.push(hit.action)
    },
    isOpen: () => true,
    ...changes,
  }
  return { host, told, proposed }
}
