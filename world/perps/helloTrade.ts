/*
 * Answers an exchange's signed writes and plain reads over REST, and moves its accounts on once a
 * second. A write has its signature checked, changes the account or calls the token contract, and
 * queues in settling whatever should land later. The timer empties that queue first, then settles
 * each account and reports fills, liquidations and fresh summaries over the sockets. REST
 * handlers, sockets and timer all work on one venue object, which is also returned to the caller.
 */
import {
  type Address,
  encodeFunctionData,
  erc20Abi,
  formatUnits,
  parseSignature,
  parseUnits,
  toHex,
} from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import type { Ground } from '#world/ground.ts'
import type { Asked } from '#world/service.ts'

import { Rejected, type Signature, VAULT, assertSignedBy, messageOf, must } from './helloTradeSigned.ts'
import { executed, marketSocket, tradeSocket } from './helloTradeSockets.ts'
import { createVenue } from './helloTradeVenue.ts'

const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'
const INVITE = 'HELLO42'

/**
 * The fields of all four writes together; each handler reads only its own. The parsed JSON is
 * merely cast to this, so nothing has checked that a field is present.
 */
type Body = Record<'signature' | 'permitSignature' | 'depositSignature', Signature> &
  Record<'amount' | 'code' | 'walletAddress', string>

/** HelloTrade's REST paths and two sockets. Deposits use the token's real permit; settlements follow within a second. */
export function setUp(ground: Ground) {
  const venue = createVenue(ground)
  const monad = ground.evm('monad')
  // Filled by deposits and withdrawals, emptied by the timer, so the client gets 'Accepted' before
  // the money shows up.
  const settling: (() => unknown)[] = []

  const writes: Record<string, (body: Body, asked: Asked) => Promise<unknown>> = {
    '/api/referral/apply': async ({ code, walletAddress }, { headers, body }) => {
      // The signature covers these parts joined by line breaks, with the body as the raw text
      // received. Serialising it again could change a space and so the signer. A header that is
      // absent becomes an empty line.
      const signed = [
        'HelloTrade request',
        'POST /referral/apply',
        walletAddress,
        headers.get('x-timestamp'),
        headers.get('x-nonce'),
        body,
      ]
      await assertSignedBy(walletAddress, signed.join('\n'), headers.get('x-signature') ?? '')
      must(code === INVITE, 'Unknown invite code')
      venue.invited.add(walletAddress)
    },
    '/api/update_leverage': async ({ signature }) => {
      // accept uses the nonce up, so a request that a later check refuses can't be sent again with
      // the same payload.
      const { message, account } = await venue.accept('LeverageUpdate', signature)
      // Market numbers in signed messages start at 1, as in the instruments that the market socket
      // sends. A number out of range gives undefined, which the check below refuses.
      const market = venue.markets[Number(message['market']) - 1]
      // Signed in hundredths: 1000 means a leverage of 10.
      const value = Number(message['leverage']) / 100
      must(market && value >= 1 && value <= market.maxLeverage, 'Invalid leverage')
      account.leverages.set(market, { value, isolated: false })
    },
    '/api/margin/deposit': async ({ amount, permitSignature, depositSignature }) => {
      const { signer, message, account } = await venue.accept('Deposit', depositSignature)
      // The plain amount isn't signed, so it has to equal the signed one in units of six decimals:
      // '12.5' becomes 12500000. The comparison is between texts, so a JSON number in the payload
      // would not match.
      const units = parseUnits(amount, 6)
      must(String(units) === message['amount'], 'Amount does not match its signature')
      // Awaited before anything is queued, so the account is credited only after the token
      // transfer. A failure of any kind in there becomes this one refusal.
      await collect(await monad.engine(), signer, units, permitSignature).catch(() =>
        must(false, 'The permit is not valid'),
      )
      settling.push(() => {
        account.cash += Number(amount)
        venue.tell(signer, { messageType: 'DepositMargin' })
      })
    },
    '/api/margin/withdrawal': async ({ signature }) => {
      const { signer, message, account } = await venue.accept('Withdrawal', signature)
      const amount = formatUnits(BigInt(message['amount'] ?? 0), 6)
      // The slack of one smallest unit lets a full withdrawal through despite floating-point
      // error.
      must(Number(amount) <= account.free + 1e-6, 'Not enough free margin')
      // Taken off now rather than with the payout, so that a second withdrawal before the next
      // tick sees the lower balance.
      account.cash -= Number(amount)
      settling.push(async () => {
        await monad.fund(signer, amount, 'USDC')
        venue.tell(signer, { messageType: 'WithdrawMargin' })
      })
    },
  }

  function read({ path, query }: Asked): Response | undefined {
    // The wallet comes from the query or, failing that, from the last part of the path.
    const wallet = (query.get('wallet') ?? path.split('/').at(-1) ?? '').toLowerCase()
    if (path === '/invite') return new Response(`Your invite code is ${INVITE}.`)
    if (path === '/trade') {
      // A plain request to the trade socket's path gets 426, or 403 while the region is blocked.
      return venue.isRegionBlocked
        ? Response.json(
            { error: 'region_restricted', message: 'Not offered in your country.' },
            { status: 403 },
          )
        : Response.json({ error: 'upgrade_required' }, { status: 426 })
    }
    if (path.startsWith('/api/user/access-status/'))
      return Response.json({ hasAppAccess: venue.invited.has(wallet) })
    if (path === '/api/account_summary')
      return venue.invited.has(wallet)
        ? Response.json(venue.summary(wallet))
        : new Response('', { status: 404 })
    if (path !== '/api/open_orders') return undefined
    // The trade socket stores only orders with a trigger, so each one here has a stop price, and a
    // kind other than 'tp' is a stop loss.
    const orders = venue.accounts.of(wallet).orders.map(({ id, market, isBuy, limit, trigger }) => ({
      orderId: id,
      instrument: market.symbol,
      side: isBuy ? 'Buy' : 'Sell',
      remainingOpenQuantity: '0',
      orderType: trigger?.kind === 'tp' ? 'TakeProfit' : 'StopLoss',
      price: String(limit),
      stopPrice: String(trigger?.price),
      closePosition: true,
    }))
    return Response.json({ orders })
  }

  ground.service('hellotrade', async (asked) => {
    const write = writes[asked.path]
    // Paths that aren't writes go to read, which returns undefined for those it doesn't know.
    if (!write) return read(asked)
    try {
      await write(JSON.parse(asked.body) as Body, asked)
      return Response.json({ status: 'Accepted' })
    } catch (error) {
      // Only a Rejected is an answer for the client. Other errors, such as a body that isn't JSON,
      // are passed on.
      if (error instanceof Rejected) return Response.json({ error: error.message }, { status: 400 })
      throw error
    }
  })
  ground.socket('/x/hellotrade/market', marketSocket(venue))
  ground.socket('/x/hellotrade/trade', tradeSocket(venue))
  ground.every(1000, async () => {
    // splice empties the queue before the first await, so work that arrives meanwhile waits for
    // the next tick instead of being lost. Running this before account.settle lets a deposit count
    // against a liquidation in the same tick.
    for (const settle of settling.splice(0)) await settle()
    for (const [address, account] of venue.accounts.all) {
      const { filled, liquidated } = account.settle()
      for (const fill of filled) venue.tell(address, executed(fill))
      for (const { symbol } of liquidated)
        venue.tell(address, { messageType: 'Liquidation', instrument: symbol })
      // Prices move the profit even when nothing has filled, so holders of a position get a
      // summary each tick.
      if (account.positions.length > 0) venue.tell(address)
    }
  })
  ground.link({ title: 'An invite code for HelloTrade', path: '/x/hellotrade/invite' })
  return venue
}

/** The vault takes a deposit: the token itself judges the permit. */
async function collect({ write, many, ask }: Engine, owner: Address, units: bigint, permit: Signature) {
  const { r, s, v } = parseSignature(permit.sig)
  // The deadline comes from the payload the owner signed; another value would make the token
  // recover a different signer.
  await write('Token', USDC, 'permit', [owner, VAULT, units, messageOf(permit)['deadline'], Number(v), r, s])
  // The vault has no key here. Anvil lets it send by impersonation, and 10^20 wei, or 100 coins,
  // pays its gas.
  await many([
    ['anvil_setBalance', [VAULT, toHex(10n ** 20n)]],
    ['anvil_impersonateAccount', [VAULT]],
  ])
  const data = encodeFunctionData({
    abi: erc20Abi,
    functionName: 'transferFrom',
    args: [owner, VAULT, units],
  })
  // A dry run, so that a transfer that would revert can show up as an error before a transaction
  // is sent.
  await ask('eth_call', [{ from: VAULT, to: USDC, data }, 'latest'])
  await ask('eth_sendTransactionSync', [{ from: VAULT, to: USDC, data }])
}
