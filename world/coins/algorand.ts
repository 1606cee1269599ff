import { randomBytes } from 'node:crypto'

import { base32 } from '@scure/base'
import type { SignedTransaction } from 'algosdk'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { type App, FEE, type Ledger, minimumOf, optInsOf, takeGroup, tryGroup } from './algorandLedger.ts'
import { bookChain, createBook, FAUCET, type Landed, type Payment } from './book.ts'

export const GENESIS = {
  'genesis-hash': 'wGHE2Pwdvd7S12BL5FaOP20EGYesN73ktiC1qzkkit8=',
  'genesis-id': 'mainnet-v1.0',
}
export const ALGORAND_ASSETS = {
  USDC: { asset: '31566704', decimals: 6, name: 'USDC', usd: 1, tier: 'verified' },
  USDt: { asset: '312769', decimals: 6, name: 'Tether USDt', usd: 1, tier: 'verified' },
  /** Its creator can take it back. */
  MOON: { asset: '900000001', decimals: 4, name: 'Moon Rocket', usd: 0.002, tier: 'suspicious' },
}
const GIVER = 'ZW3ISEHZUHPO7OZGMKLKIIMKVICOUDRCERI454I3DB2BH52HGLSO67W754'

export interface AlgorandChain extends Chain {
  round: () => number
  /** Places an application, whose own account takes every asset. */
  deploy: (id: bigint, address: string, app: App) => void
}

/** A node, the indexer beside it, and the service that knows assets. */
export function algorandChain(clock: Clock): AlgorandChain {
  const book = createBook(clock, 2_800, 56_000_000)
  const ledger: Ledger = { book, apps: new Map(), optIns: new Map() }

  const submit = async (body: Buffer): Promise<Response> => {
    const [sdk, { decodeMulti }] = await Promise.all([import('algosdk'), import('@msgpack/msgpack')])
    let group: SignedTransaction[]
    try {
      const parts = [...decodeMulti(body, { useBigInt64: true })]
      group = parts.map((part) => sdk.decodeSignedTransaction(sdk.msgpackRawEncode(part)))
    } catch {
      return no(400, 'msgpack decode error')
    }
    const why = takeGroup(ledger, sdk, group)
    return why ? no(400, `TransactionPool.Remember: ${why}`) : Response.json({ txId: group[0]?.txn.txID() })
  }

  const simulate = async (body: Buffer): Promise<Response> => {
    const [sdk, { decode }] = await Promise.all([import('algosdk'), import('@msgpack/msgpack')])
    const asked = decode(body, { useBigInt64: true }) as Record<string, unknown>
    const [{ txns = [] } = {}] = asked['txn-groups'] as { txns?: unknown[] }[]
    const group = txns.map((part) => sdk.decodeSignedTransaction(sdk.msgpackRawEncode(part)))
    const tried = tryGroup(ledger, sdk, group, { unsigned: asked['allow-empty-signatures'] === true })
    const isFailed = typeof tried === 'string'
    const results = group.map(({ txn }) => ({
      'txn-result': resultOf(isFailed ? [] : tried.payments, txn.txID()),
    }))
    return Response.json({
      version: 2,
      'last-round': book.height(),
      'txn-groups': [{ 'txn-results': results, ...(isFailed && { 'failure-message': tried }) }],
    })
  }

  const chain = bookChain(book, {
    title: 'Algorand',
    symbol: 'ALGO',
    decimals: 6,
    tokens: ALGORAND_ASSETS,
    newId: () => base32.encode(randomBytes(32)).slice(0, 52),
    answer: ({ method, path, query, bytes }) => {
      if (method === 'POST' && path === '/v2/transactions') return submit(bytes)
      if (method === 'POST' && path === '/v2/transactions/simulate') return simulate(bytes)
      if (path.startsWith('/v1/public/assets/')) return pera(path, query.get('q'))
      const [, , kind, id = '', what, detail = ''] = path.split('/')
      if (path === '/v2/transactions/params')
        return Response.json({
          'last-round': book.height(),
          fee: 0,
          'min-fee': Number(FEE),
          'consensus-version': 'future',
          ...GENESIS,
        })
      if (path === '/v2/transactions') {
        const found = book.find(query.get('txid') ?? '')
        return Response.json({
          'current-round': book.height(),
          transactions: found ? [historyEntry(found)] : [],
        })
      }
      if (path === '/v2/status') return Response.json({ 'last-round': book.height() })
      if (kind === 'transactions' && id === 'pending') {
        const found = book.find(what ?? '')
        return found
          ? Response.json({ ...resultOf(book.landed, found.id), 'confirmed-round': found.height })
          : no(404, 'not found')
      }
      if (kind === 'assets') {
        const [unit, known] = Object.entries(ALGORAND_ASSETS).find(([, { asset }]) => asset === id) ?? []
        if (!known) return no(404, 'asset does not exist')
        const params = { name: known.name, 'unit-name': unit, decimals: known.decimals, creator: GIVER }
        const powers = known.tier === 'suspicious' && { clawback: GIVER }
        return Response.json({ index: Number(id), params: { ...params, ...powers } })
      }
      if (kind !== 'accounts') return undefined
      if (what === 'transactions') {
        const transactions = book
          .of(id)
          .slice(0, Number(query.get('limit') ?? 100))
          .map(historyEntry)
        return Response.json({ 'current-round': book.height(), transactions })
      }
      const optIns = [...optInsOf(ledger, id)]
      const apps = optIns.filter((one) => one.startsWith('app ')).map((one) => ({ id: Number(one.slice(4)) }))
      const assets = optIns
        .filter((one) => !one.startsWith('app '))
        .map((asset) => ({
          'asset-id': Number(asset),
          amount: Number(book.balance(id, asset)),
          'is-frozen': false,
        }))
      if (what === 'assets') {
        const holding = assets.find((one) => one['asset-id'] === Number(detail))
        return holding ? Response.json({ 'asset-holding': holding }) : no(404, 'account asset info not found')
      }
      const amount = Number(book.balance(id))
      return Response.json({
        address: id,
        amount,
        'min-balance': Number(minimumOf(ledger, id)),
        assets,
        'apps-local-state': apps,
      })
    },
  })
  return {
    ...chain,
    round: book.height,
    deploy: (id, address, app) => {
      ledger.apps.set(id, app)
      ledger.optIns.set(address, new Set(Object.values(ALGORAND_ASSETS).map(({ asset }) => asset)))
    },
  }
}

/** A transaction as nodes tell of it, with those that its application made. */
function resultOf(payments: readonly Payment[], id: string): object {
  const told = ({ from, to, amount, asset }: Payment) => ({
    txn: {
      txn: {
        snd: from === FAUCET ? GIVER : from,
        ...(asset === undefined
          ? { type: 'pay', rcv: to, amt: Number(amount) }
          : { type: 'axfer', arcv: to, aamt: Number(amount), xaid: Number(asset) }),
      },
    },
  })
  const own = payments.find((one) => one.id === id)
  const inner = payments.filter((one) => one.id.startsWith(`${id}-`)).map(told)
  return { ...(own && told(own)), 'inner-txns': inner, 'pool-error': '' }
}

const no = (status: number, message: string) => Response.json({ message }, { status })

function pera(path: string, query: string | null): Response {
  const all = Object.entries(ALGORAND_ASSETS).map(([unit_name, { asset, decimals, name, usd, tier }]) => ({
    asset_id: Number(asset),
    name,
    unit_name,
    fraction_decimals: decimals,
    verification_tier: tier,
    usd_value: String(usd),
    logo: null,
    is_deleted: false,
    is_collectible: false,
  }))
  if (query !== null) {
    const wanted = query.toLowerCase()
    return Response.json({
      results: all.filter(({ name, unit_name }) => `${name} ${unit_name}`.toLowerCase().includes(wanted)),
    })
  }
  const found = all.find(({ asset_id }) => path === `/v1/public/assets/${asset_id}/`)
  return found ? Response.json(found) : no(404, 'Not found.')
}

function historyEntry({ id, from, to, amount, asset, fee = FEE, atMs, height }: Landed): object {
  const moved = { amount: Number(amount), receiver: to }
  return {
    id,
    fee: Number(fee),
    sender: from === FAUCET ? GIVER : from,
    'confirmed-round': height,
    'round-time': Math.floor(atMs / 1_000),
    ...(asset === undefined
      ? { 'tx-type': 'pay', 'payment-transaction': moved }
      : { 'tx-type': 'axfer', 'asset-transfer-transaction': { ...moved, 'asset-id': Number(asset) } }),
  }
}
