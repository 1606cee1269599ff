/*
 * Puts a NEAR chain together from a ledger with balances, its tokens and a book with blocks and
 * history. POST requests go to the RPC methods and the rest to the indexer's account pages.
 * Balances and history are separate stores, so whatever moves money has to tell both, as funding
 * does here.
 */
import { randomBytes } from 'node:crypto'

import { base58 } from '@scure/base'
import { parseUnits } from 'viem'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { type Book, bookChain, createBook, FAUCET, type Landed } from '#world/coins/book.ts'
import { answerCalls, Refusal } from '#world/jsonRpc.ts'
import type { Asked } from '#world/service.ts'
import { createNearLedger, type NearLedger } from './ledger.ts'
import { type Named, nearMethods } from './rpc.ts'
import type { Executed } from './runtime.ts'
import { type NearTokens, nearTokens } from './tokens.ts'

/**
 * Ledger and tokens as one object; where both have a member of the same name, the tokens' one
 * wins.
 */
export type Near = NearLedger & NearTokens

export interface NearChain extends Chain {
  near: Near
}

const GIVER = 'relay.near'

/** NEAR's nodes, and the two services that index it. The ledger has the balances; the book has blocks and history. */
export function nearChain(clock: Clock): NearChain {
  const book = createBook(clock, 600, 178_000_000)
  const ledger = createNearLedger()
  const near = { ...ledger, ...nearTokens(ledger) }
  const methods = nearMethods(ledger, book)
  const newId = () => base58.encode(randomBytes(32))
  // The token list handed over here is a copy made once and keyed by symbol. Funding and the
  // indexer read near.tokens itself instead.
  const chain = bookChain(book, {
    title: 'NEAR',
    symbol: 'NEAR',
    decimals: 24,
    tokens: Object.fromEntries(
      [...near.tokens].map(([asset, { symbol, decimals }]) => [symbol, { asset, decimals }]),
    ),
    newId,
    answer: (asked) =>
      asked.method === 'POST'
        ? answerCalls(asked.body, ({ method, params }) => {
            const found = methods[method]
            if (!found) throw new Refusal(-32601, 'Method not found', method)
            return found(params[0] as Named)
          })
        : indexer(near, book, asked),
  })
  const fund: Chain['fund'] = async (to, text, wanted = 'NEAR') => {
    // A token may be asked for by its symbol or by its contract id.
    const token = [...near.tokens.values()].find(({ symbol, id }) => wanted === symbol || wanted === id)
    if (!token && wanted !== 'NEAR') throw new Error(`NEAR has no ${wanted} here.`)
    // The text is scaled by the token's decimals, or by 24 for NEAR: 1.5 of a token with 6
    // decimals is 1_500_000.
    const [id, amount] = [newId(), parseUnits(text, token?.decimals ?? 24)]
    token?.mint(to, amount)
    // For a token the NEAR credit is zero, as its amount was minted just before and is counted in
    // other units.
    ledger.credit(to, token ? 0n : amount)
    book.land({ id, from: FAUCET, to, amount, ...(token && { asset: token.id }) })
    return id
  }
  // Placed after the spread so that this fund replaces the one from bookChain.
  return { ...chain, fund, near }
}

/**
 * Undefined means that no page has this path. An account without staking pools gets an empty list.
 */
function indexer(near: Near, book: Book, { path, query }: Asked): Response | undefined {
  const [, version, kind, id = '', what] = path.split('/')
  const account_id = decodeURIComponent(id)
  if (version !== 'v1' || kind !== 'account') return undefined
  if (what === 'staking') {
    const pools = [...(near.stakingPools.get(account_id) ?? [])].map((pool_id) => ({ pool_id }))
    return Response.json({ account_id, pools })
  }
  if (what === 'ft') {
    // A token is left out only if its balance is undefined; a balance of zero is listed.
    const tokens = [...near.tokens]
      .filter(([, token]) => token.balance(account_id) !== undefined)
      .map(([contract_id, token]) => ({
        contract_id,
        balance: String(token.balance(account_id)),
        last_update_block_height: null,
      }))
    return Response.json({ account_id, tokens })
  }
  if (what !== 'txns') return undefined
  const page = book.of(account_id).slice(0, Number(query.get('per_page') ?? 25))
  return Response.json({ cursor: null, txns: page.map(historyEntry) })
}

function historyEntry(landed: Landed & Partial<Executed>): object {
  // An entry without a method counts as ft_transfer if it has an asset, and otherwise as a plain
  // transfer. The deposit of a call defaults to 1 yoctoNEAR.
  const { id, from, to, amount, asset, failed, atMs, method = asset && 'ft_transfer', deposit = 1n } = landed
  return {
    transaction_hash: id,
    predecessor_account_id: from === FAUCET ? GIVER : from,
    receiver_account_id: asset ?? to,
    actions: [
      method
        ? { action: 'FUNCTION_CALL', method, deposit: Number(deposit) }
        : { action: 'TRANSFER', method: null, deposit: Number(amount) },
    ],
    block_timestamp: String(atMs * 1_000_000),
    outcomes: { status: failed === undefined },
  }
}
