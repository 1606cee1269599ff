import { randomBytes } from 'node:crypto'

import { ed25519 } from '@noble/curves/ed25519.js'
import { base32 } from '@scure/base'
import type { SignedTransaction, Transaction } from 'algosdk'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook, FAUCET, type Book, type Landed, type Payment } from './book.ts'

const GENESIS = {
  'genesis-hash': 'wGHE2Pwdvd7S12BL5FaOP20EGYesN73ktiC1qzkkit8=',
  'genesis-id': 'mainnet-v1.0',
}
const FEE = 1_000n
/** An account keeps this much, and as much again for each asset that it holds. */
const MINIMUM = 100_000n
const ASSETS = {
  USDC: { asset: '31566704', decimals: 6, name: 'USDC' },
  USDt: { asset: '312769', decimals: 6, name: 'Tether USDt' },
}
const GIVER = 'ZW3ISEHZUHPO7OZGMKLKIIMKVICOUDRCERI454I3DB2BH52HGLSO67W754'

/** A node, the indexer beside it, and the service that knows assets. */
export function algorandChain(clock: Clock): Chain {
  const book = createBook(clock, 2_800, 56_000_000)
  /** Who takes which asset. */
  const optedIn = new Map<string, Set<string>>()
  const assetsOf = (owner: string) =>
    new Set([...(optedIn.get(owner) ?? []), ...book.held(owner).map(([asset]) => asset)])
  const minimum = (owner: string) => MINIMUM * BigInt(1 + assetsOf(owner).size)

  const submit = async (body: Buffer): Promise<Response | undefined> => {
    const { decodeMsgpack, SignedTransaction: Signed } = await import('algosdk')
    let signed: SignedTransaction
    try {
      signed = decodeMsgpack(body, Signed)
    } catch {
      return no(400, 'msgpack decode error: only a single transaction is known here')
    }
    const { txn, sig } = signed
    const payment = read(txn)
    if (!payment) return undefined
    const { id, from, to, asset } = payment
    const optsIn = asset !== undefined && from === to && payment.amount === 0n
    const why =
      sig && ed25519.verify(sig, txn.bytesToSign(), txn.sender.publicKey)
        ? judge(book, txn, payment, minimum(from))
        : "At least one signature didn't pass verification"
    if (why) return no(400, `TransactionPool.Remember: transaction ${id}: ${why}`)
    if (asset !== undefined && !optsIn) {
      const missing = [from, to].find((owner) => !assetsOf(owner).has(asset))
      if (missing) return no(400, `receiver error: must optin, asset ${asset} missing from ${missing}`)
    }
    if (optsIn) optedIn.set(from, assetsOf(from).add(asset))
    book.take(() => book.land(payment))
    return Response.json({ txId: id })
  }

  return bookChain(book, {
    title: 'Algorand',
    symbol: 'ALGO',
    decimals: 6,
    tokens: ASSETS,
    newId: () => base32.encode(randomBytes(32)).slice(0, 52),
    answer: ({ method, path, query, bytes }) => {
      if (method === 'POST' && path === '/v2/transactions') return submit(bytes)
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
          ? Response.json({ 'confirmed-round': found.height, 'pool-error': '' })
          : no(404, 'not found')
      }
      if (kind === 'assets') {
        const [unit, known] = Object.entries(ASSETS).find(([, { asset }]) => asset === id) ?? []
        if (!known) return no(404, 'asset does not exist')
        const params = { name: known.name, 'unit-name': unit, decimals: known.decimals, creator: GIVER }
        return Response.json({ index: Number(id), params })
      }
      if (kind !== 'accounts') return undefined
      if (what === 'transactions') {
        const transactions = book
          .of(id)
          .slice(0, Number(query.get('limit') ?? 100))
          .map(historyEntry)
        return Response.json({ 'current-round': book.height(), transactions })
      }
      const assets = [...assetsOf(id)].map((asset) => ({
        'asset-id': Number(asset),
        amount: Number(book.balance(id, asset)),
        'is-frozen': false,
      }))
      if (what === 'assets') {
        const holding = assets.find((one) => one['asset-id'] === Number(detail))
        return holding ? Response.json({ 'asset-holding': holding }) : no(404, 'account asset info not found')
      }
      const amount = Number(book.balance(id))
      return Response.json({ address: id, amount, 'min-balance': Number(minimum(id)), assets })
    },
  })
}

const no = (status: number, message: string) => Response.json({ message }, { status })

/** A payment, or a transfer of an asset. */
function read(txn: Transaction): Payment | undefined {
  const common = { id: txn.txID(), from: txn.sender.toString(), fee: txn.fee }
  if (txn.payment) return { ...common, to: txn.payment.receiver.toString(), amount: txn.payment.amount }
  if (!txn.assetTransfer) return undefined
  const { receiver, amount, assetIndex } = txn.assetTransfer
  return { ...common, to: receiver.toString(), amount, asset: String(assetIndex) }
}

function judge(book: Book, txn: Transaction, payment: Payment, minimum: bigint): string | undefined {
  const { id, from, to, amount, fee = 0n, asset } = payment
  const round = BigInt(book.height())
  if (book.find(id)) return `transaction already in ledger: ${id}`
  if (fee < FEE) return `txgroup had ${fee} in fees, which is less than the minimum 1 * ${FEE}`
  if (round < txn.firstValid || round > txn.lastValid)
    return `txn dead: round ${round} outside of ${txn.firstValid}--${txn.lastValid}`
  const cost = fee + (asset === undefined ? amount : 0n)
  const left = book.balance(from) - cost
  if (left < 0n) return `overspend (account ${from}, tried to spend {${cost}})`
  if (left < minimum) return `account ${from} balance ${left} below min ${minimum}`
  if (asset === undefined && !book.exists(to) && amount < MINIMUM)
    return `account ${to} balance ${amount} below min ${MINIMUM}`
  return asset !== undefined && amount > book.balance(from, asset)
    ? `underflow on subtracting ${amount} from sender amount ${book.balance(from, asset)}`
    : undefined
}

function pera(path: string, query: string | null): Response {
  const all = Object.entries(ASSETS).map(([unit_name, { asset, decimals, name }]) => ({
    asset_id: Number(asset),
    name,
    unit_name,
    fraction_decimals: decimals,
    verification_tier: 'verified',
    usd_value: '1',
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
