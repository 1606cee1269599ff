/*
 * Runs an exchange with a signed action path, an info path and deposits by token transfer.
 * exchange recovers the signer, requires a funded account and a new nonce, and passes the action
 * to carryOut, which places orders, cancels, sets leverage or queues a withdrawal. A timer reads
 * the bridge's transfers to credit deposits, then settles the funded accounts and pays out the
 * queue. Accounts, order ids and these sets live in the closure of setUp, so all requests share
 * them.
 */
import type { Ground } from '#world/ground.ts'

import { type Account, type Order, type Refused, createAccounts } from './Account.ts'
import { type HlListed, type InfoRequest, hyperliquidInfo, hyperliquidMarkets } from './hyperliquidInfo.ts'
import { type SignedAction, recoverSigner } from './hyperliquidSigner.ts'

const BRIDGE = '0x2Df1c51E09aECF9cacB7bc98cB1742757f163dF7'
/**
 * In units of six decimals, so 5 USDC. Smaller transfers are not credited.
 */
const LEAST_DEPOSIT = 5_000_000n
const WITHDRAWAL_FEE = 1

const REFUSALS: Record<Refused, string> = {
  noMatch: 'Order could not immediately match against any resting orders.',
  noMargin: 'Insufficient margin to place order.',
  notReducing: 'Reduce only order would increase position.',
}

interface Wire {
  a: number
  b: boolean
  /**
   * Price and size stay texts because faultOf judges their digits, which Number would lose.
   */
  p: string
  s: string
  r: boolean
  t: { limit?: { tif: string }; trigger?: { triggerPx: string; tpsl: 'tp' | 'sl' } }
}

/** Hyperliquid's two paths, and its bridge on Arbitrum. It pays no funding. */
export function setUp(ground: Ground) {
  const markets = hyperliquidMarkets(ground.market)
  const accounts = createAccounts()
  const arbitrum = ground.evm('arbitrum')
  // Each tick reads the transfer history again. Without these hashes a deposit would be credited
  // every two seconds.
  const credited = new Set<string>()
  // An account can act only once it is in here. Being looked up creates an account but doesn't
  // fund it.
  const funded = new Set<Account>()
  const unified = new Set<Account>()
  const payouts: { to: string; usd: number }[] = []
  const venue = {
    markets,
    account: accounts.of,
    /** As a deposit would, without the bridge. */
    credit: (address: string, usd: number) => {
      // The account has to join funded along with the cash, or exchange would refuse it and the
      // timer would never settle it.
      funded.add(accounts.of(address))
      accounts.of(address).cash += usd
    },
    refusesTriggers: false,
  }
  let lastOid = 1000

  function place(account: Account, wire: Wire, after: number | undefined) {
    const market = markets.find((one) => one.asset === wire.a && !one.isDelisted)
    if (!market) return { error: 'Invalid asset.' }
    const { trigger, limit } = wire.t
    const fault = faultOf(market, wire)
    if (fault) return { error: fault }
    if (trigger && venue.refusesTriggers) return { error: 'Too many open trigger orders.' }
    // Markets with a dex are open only to accounts that have sent userSetAbstraction. Others get
    // the margin refusal.
    if (market.dex && !unified.has(account)) return { error: REFUSALS.noMargin }
    const order: Order = {
      id: ++lastOid,
      market,
      isBuy: wire.b,
      size: Number(wire.s),
      limit: Number(wire.p),
      reduceOnly: wire.r,
      atMs: ground.clock.now(),
      ...(trigger && { trigger: { price: Number(trigger.triggerPx), kind: trigger.tpsl } }),
      ...(after !== undefined && { after }),
    }
    // A trigger order isn't tried now. Calling it 'noMatch' leads it past the fill and the error
    // down to the push, as if it were a limit order out of reach.
    const fill = trigger ? 'noMatch' : account.take(order)
    if (typeof fill !== 'string')
      return { filled: { totalSz: String(fill.size), avgPx: String(fill.price), oid: order.id } }
    // Only an unmatched order may rest, and 'Ioc' forbids that too. A buy limit below the price
    // rests with another tif and is an error with 'Ioc'.
    if (fill !== 'noMatch' || limit?.tif === 'Ioc') return { error: `${REFUSALS[fill]} asset=${wire.a}` }
    account.orders.push(order)
    return trigger ? 'waitingForTrigger' : { resting: { oid: order.id } }
  }

  /** A text is a refusal of the whole action. */
  function carryOut(account: Account, { action, nonce }: SignedAction): string | { statuses?: unknown[] } {
    switch (action.type) {
      case 'order': {
        const [entry, ...rest] = action['orders'] as [Wire, ...Wire[]]
        const first = place(account, entry, undefined)
        // lastOid is still the first order's id here, so it must be read before the rest are
        // placed. If that order has already filled, its id isn't among the resting ones and the
        // triggers are free to fire.
        const after = action['grouping'] === 'normalTpsl' ? lastOid : undefined
        // A refused first order stops the others, and the answer then has a single status.
        const isRefused = typeof first === 'object' && 'error' in first
        return { statuses: [first, ...(isRefused ? [] : rest.map((wire) => place(account, wire, after)))] }
      }
      case 'cancel': {
        const gone = { error: 'Order was never placed, already canceled, or filled.' }
        // Cancelling an entry also drops the orders waiting for it, so a later id in the same list
        // may already be gone.
        return {
          statuses: (action['cancels'] as { o: number }[]).map(({ o }) =>
            account.cancel(o) ? 'success' : gone,
          ),
        }
      }
      case 'updateLeverage': {
        const market = markets.find((one) => one.asset === action['asset'])
        const value = Number(action['leverage'])
        if (!market || value > market.maxLeverage) return 'Invalid leverage value'
        if (action['isCross'] && market.onlyIsolated) return 'Cross margin is not allowed for this asset.'
        account.leverages.set(market, { value, isolated: !action['isCross'] })
        return {}
      }
      case 'userSetAbstraction':
        // Compares account objects, so the case of the address doesn't matter.
        if (accounts.of(String(action['user'])) !== account) return 'Invalid user.'
        unified.add(account)
        return {}
      case 'withdraw3': {
        const usd = Number(action['amount'])
        if (action['time'] !== nonce) return 'Nonce mismatch.'
        // Written as a negation so that NaN from an unreadable amount is refused as well.
        if (!(usd > WITHDRAWAL_FEE)) return 'Withdrawal is smaller than fee.'
        if (usd > account.free + 1e-6) return 'Insufficient balance for withdrawal'
        // The whole amount leaves now and the payout follows with the timer: withdrawing 10 lowers
        // cash by 10 and sends 9. Two quick withdrawals can't both spend the same balance.
        account.cash -= usd
        payouts.push({ to: String(action['destination']), usd: usd - WITHDRAWAL_FEE })
        return {}
      }
      default:
        return 'Unknown action.'
    }
  }

  async function exchange(signed: SignedAction) {
    // A signature that can't be recovered becomes 'nobody', which isn't an address that a deposit
    // could come from, so the request ends as an unknown user.
    const signer = (await recoverSigner(signed).catch(() => 'nobody')).toLowerCase()
    const account = accounts.of(signer)
    // Funding is checked before the nonce, so an unknown user's nonce isn't used up. Past that
    // point it is spent even if the action is refused.
    const done = !funded.has(account)
      ? `User or API Wallet ${signer} does not exist.`
      : account.takeNonce(signed.nonce)
        ? carryOut(account, signed)
        : `Invalid nonce: duplicate nonce ${signed.nonce}`
    // Only a refusal of the whole action gives 'err'. Orders and cancels refused one by one are
    // reported inside an 'ok'.
    if (typeof done === 'string') return { status: 'err', response: done }
    return {
      status: 'ok',
      response: done.statuses ? { type: signed.action.type, data: done } : { type: 'default' },
    }
  }

  ground.service('hyperliquid', async ({ path, body }) => {
    if (path === '/exchange') return Response.json(await exchange(JSON.parse(body) as SignedAction))
    if (path !== '/info') return undefined
    const request = JSON.parse(body) as InfoRequest
    const account = accounts.of(request.user ?? '')
    const answer = hyperliquidInfo(markets, account, unified.has(account), request)
    return answer === undefined ? undefined : Response.json(answer)
  })

  ground.every(2000, async () => {
    for (const { hash, from, to, amount, token } of (await (await arbitrum.history())?.transfers(BRIDGE)) ??
      []) {
      if (to !== BRIDGE || token.symbol !== 'USDC' || amount < LEAST_DEPOSIT || credited.has(hash)) continue
      credited.add(hash)
      venue.credit(from, Number(amount) / 1e6)
    }
    // Deposits are credited before this, so they can still avert a liquidation in the same tick.
    // The result of settle isn't used, as this venue pushes nothing to clients.
    for (const account of funded) account.settle()
    // splice empties the queue before the first await, so a withdrawal made meanwhile stays for
    // the next tick.
    for (const { to, usd } of payouts.splice(0)) await arbitrum.fund(to, usd.toFixed(6), 'USDC')
  })
  ground.gift({
    form: /^0x[\da-f]{40}$/i,
    title: '500 USDC and a little ETH on Arbitrum, for Hyperliquid',
    give: async (address) => {
      await arbitrum.fund(address, '500', 'USDC')
      await arbitrum.fund(address, '0.01')
    },
  })
  return venue
}

/** The venue's rules for ticks, lots and the least value. Texts with trailing zeros would hash differently there. */
function faultOf({ sizeDecimals }: HlListed, { p, s, r, t }: Wire): string | undefined {
  // Counts the decimals, with Infinity for a malformed text so that it fails each limit below:
  // '10' gives 0, '1.5' gives 1, '1.50' and '1.' give Infinity.
  const decimals = (text: string) =>
    /^\d+(\.\d*[1-9])?$/.test(text) ? (text.split('.')[1] ?? '').length : Infinity
  // Whole numbers pass at any length. Others may have 6 - sizeDecimals decimals and five digits
  // after leading zeros: with two size decimals '12.345' passes, while '123.456' has too many
  // digits and '0.01234' too many decimals.
  const isPrice = (text: string) =>
    decimals(text) === 0 ||
    (decimals(text) <= 6 - sizeDecimals && text.replace('.', '').replace(/^0+/, '').length <= 5)
  // Without a trigger the second test just repeats the first price.
  if (!isPrice(p) || !isPrice(t.trigger?.triggerPx ?? p)) return 'Order has invalid price.'
  if (decimals(s) > sizeDecimals || Number(s) === 0) return 'Order has invalid size.'
  // A reduce-only order is exempt, so a small remainder can still be closed. Otherwise 3 at 2.5 is
  // worth 7.5 and is refused.
  return !r && Number(p) * Number(s) < 10 ? 'Order must have minimum value of $10.' : undefined
}
