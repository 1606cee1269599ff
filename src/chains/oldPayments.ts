// Payments were once remembered by the way they went, in a list each. These are read into the one list, once.

import { chainsKeys } from '#config/storageKeys/chains.ts'
import { swapKeys } from '#config/storageKeys/swap.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

import type { Payment, PaymentEnd } from './payments.ts'

let importing: Promise<void> | undefined

/** Rejects when a list can't be read, and is then tried again. */
export function importOldPayments(add: (payment: Payment) => Promise<unknown>): Promise<void> {
  importing ??= withLock(chainsKeys.paymentsImported, () => run(add)).catch((error: unknown) => {
    importing = undefined
    throw error
  })
  return importing
}

async function run(add: (payment: Payment) => Promise<unknown>): Promise<void> {
  if (await kvStore.get(chainsKeys.paymentsImported)) return
  const lists = [
    [chainsKeys.sentEvm, fromSentRecord],
    [swapKeys.routes, fromRouteRun],
  ] as const
  const dismissed = asList(await kvStore.get(chainsKeys.pendingDismissed))
  for (const [key, read] of lists)
    for (const item of asList(await kvStore.get(key)).map(asRecord)) {
      const payment = dismissed.includes(item['id']) ? undefined : read(item)
      if (payment) await add(payment)
    }
  await kvStore.set(chainsKeys.paymentsImported, true)
}

type Stored = Readonly<Record<string, unknown>>

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
const numberOf = (value: unknown) => (typeof value === 'number' ? value : null)

/** A transaction of an EVM network. Records that came after the import have no coin, and stand in the list by themselves. */
function fromSentRecord(record: Stored): Payment | undefined {
  const { id, chainId, accountId, from, to, recipient, symbol, createdAt, outcome, attempts } = record
  const hash = textOf(asRecord(Array.isArray(attempts) ? attempts[0] : undefined)['hash'])
  if (typeof symbol !== 'string' || !hash) return undefined
  const isTransfer = textOf(record['data']).startsWith('0xa9059cbb')
  return {
    id: textOf(id),
    at: numberOf(createdAt) ?? 0,
    network: textOf(chainId),
    accountId: textOf(accountId),
    payer: textOf(from),
    to: textOf(recipient),
    coin: { symbol, address: isTransfer ? textOf(to) : 'native' },
    amount: numberOf(record['amountUi']),
    usd: numberOf(record['usdAtSend']),
    hash,
    ...endOf(asRecord(outcome)),
    ...(record['dismissed'] === true && { dismissed: true }),
  }
}

function endOf({ state, kind, hash, at, feeWei }: Stored): { end: PaymentEnd; seen: true } | undefined {
  if (state !== 'confirmed' && state !== 'failed') return undefined
  const is = state === 'failed' ? 'reverted' : kind === 'cancel' ? 'canceled' : 'done'
  const feeRaw = textOf(feeWei)
  return { end: { is, at: numberOf(at) ?? 0, hash: textOf(hash), ...(feeRaw && { feeRaw }) }, seen: true }
}

/** Earlier versions followed a route that long, and never noted that it had ended. */
const ROUTE_FOLLOWED_MS = 7 * 24 * 3_600_000

/** A swap or bridge over a route that nobody saw end. Those that ended are in the swap history. */
function fromRouteRun({ accountId, createdAt, fromChainId, legs, swap }: Stored): Payment | undefined {
  const { label, hash, status, unconfirmed } =
    (Array.isArray(legs) ? legs : [])
      .map(asRecord)
      .findLast((leg) => textOf(leg['label']).startsWith('Swap / bridge') && leg['status'] !== 'skipped') ??
    {}
  const isOpen = unconfirmed === true || (status !== 'done' && status !== 'error')
  const at = numberOf(createdAt) ?? 0
  if (!label || !textOf(hash) || !isOpen || Date.now() - at > ROUTE_FOLLOWED_MS) return undefined
  const { inSymbol, outSymbol, toChainId, inAmount, outAmount, usdValue } = asRecord(swap)
  const network = textOf(fromChainId)
  const symbol = textOf(outSymbol)
  return {
    id: `${network}:${textOf(hash)}`,
    at,
    network,
    accountId: textOf(accountId),
    payer: textOf(accountId),
    to: '',
    coin: { address: '', symbol: textOf(inSymbol) },
    amount: numberOf(inAmount),
    usd: numberOf(usdValue),
    use: 'swap',
    ...(symbol && {
      gets: { network: textOf(toChainId), symbol, amount: numberOf(outAmount) ?? undefined },
    }),
    hash: textOf(hash),
  }
}
