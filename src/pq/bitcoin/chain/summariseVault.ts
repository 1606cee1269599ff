/*
 * Turns what the key ring and the explorer say of each key into one view: states, coins, sums, the
 * next index to hand out, history and the spends to report back. It does no requests and changes
 * none of its input. Scripts and addresses of all scanned keys are collected first, because a
 * key's view depends on what the other keys pay to it, and a payment is told from change only by
 * knowing every own address.
 */
import { PQBTC_LEVEL_ORDER } from '#core/pq/bitcoin/layouts/layouts.ts'
import { ANCHOR_SCRIPT } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import type { PqbtcKeyStatus, PqbtcLevel, PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import type { BtcTx } from './createEsploraClient.ts'
import type { PqbtcCoin, PqbtcHistoryRow, PqbtcKeyView, PqbtcVaultView } from './PqbtcVaultView.ts'

/** What the key ring and the chain know of one key. */
export interface ScannedKey {
  status: PqbtcKeyStatus
  txs: readonly BtcTx[]
}

export type ScannedLevels = Readonly<Record<PqbtcLevel, readonly ScannedKey[]>>

const ANCHOR = bytesToHex(ANCHOR_SCRIPT)

/** One view of the vault. `now` counts Unix seconds. */
export function summariseVault(network: PqbtcNetwork, levels: ScannedLevels, now: number): PqbtcVaultView {
  // `keys` is mapped from this list and keeps its order; `nextIndexes` relies on that when it
  // looks up a plan by position.
  const scanned = PQBTC_LEVEL_ORDER.flatMap((level) => levels[level])
  const own = new Set(scanned.map(({ status }) => status.address))
  const isReserved = reservedScripts(scanned)
  const keys = scanned.map((key) => viewOf(key, isReserved))

  const coins = keys.flatMap((key) => key.coins)
  // Each coin lands in either `balance` or `rescue`. `unconfirmed` is a part of `balance`, not an
  // addition to it.
  const safe = coins.filter(({ needsRescue }) => !needsRescue)
  return {
    network,
    keys,
    balance: sumOf(safe),
    rescue: sumOf(coins.filter(({ needsRescue }) => needsRescue)),
    unconfirmed: sumOf(safe.filter(({ confirmed }) => !confirmed)),
    next: nextIndexes(scanned, keys),
    history: historyOf(scanned, own),
    toReconcile: scanned.flatMap((key) => {
      // Only the first spend is reported, and only while the key ring has no `spent` record with
      // the same txid.
      const [spend] = spendsOf(key)
      const { level, index, spent } = key.status
      return spend && spend.txid !== spent?.txid ? [{ level, index, spendTxid: spend.txid }] : []
    }),
    scannedAt: now,
  }
}

/** The key's transactions that spend from it, in the explorer's order: unconfirmed first, then the newest. */
function spendsOf({ status, txs }: ScannedKey): BtcTx[] {
  return txs.filter(({ vin }) => vin.some(({ address }) => address === status.address))
}

function viewOf(key: ScannedKey, isReserved: (script: string) => boolean): PqbtcKeyView {
  const { status, txs } = key
  const { network, level, index, keyId, address, scriptPubKey, bits, use, spent } = status
  const spends = spendsOf(key)
  const [spend] = spends
  // One trace is enough: a spend on the chain, a signature of this key ring or a spend that it was
  // told of.
  const isUsed = Boolean(spend ?? use ?? spent)
  const coins = coinsOf(key, spends, isUsed)
  // Two spends on the chain conflict by themselves. Otherwise it takes a `use` to compare with:
  // signed `out` against `other` on the chain or in `spent` is a conflict, `out` against `out` is
  // not.
  const isConflict =
    spends.length > 1 ||
    (use !== undefined &&
      (spends.some(({ txid }) => txid !== use.txid) || (spent && spent.txid !== use.txid)))
  // The chain's word goes before the key ring's own signature, and that before a reported spend.
  const spendTxid = spend?.txid ?? use?.txid ?? spent?.txid
  return {
    network,
    level,
    index,
    keyId,
    address,
    scriptPubKey,
    bits,
    state: stateOf(status, spend, coins),
    coins,
    ...paymentOf(status),
    ...(spendTxid !== undefined && { spendTxid }),
    ...((spend ?? use) && { spendConfirmed: spend?.confirmed ?? false }),
    ...(isConflict && { conflict: true }),
    ...(isReserved(scriptPubKey) && { reserved: true }),
    hasHistory: txs.length > 0,
  }
}

function paymentOf({ plan }: PqbtcKeyStatus): Pick<PqbtcKeyView, 'payment'> {
  const pay = plan?.outputs.find((output) => output.role === 'pay')
  return pay ? { payment: { to: pay.address, sats: pay.value } } : {}
}

function stateOf(
  { use, spent, plan }: PqbtcKeyStatus,
  spend: BtcTx | undefined,
  coins: readonly PqbtcCoin[],
): PqbtcKeyView['state'] {
  // The order matters: a signed key mostly still has its plan, and would show as planned if that
  // were asked first.
  if (spend) return spend.confirmed ? 'spent' : 'sending'
  if (use) return 'sending'
  if (spent) return 'spent'
  if (plan) return 'planned'
  return coins.length > 0 ? 'funded' : 'fresh'
}

/** The largest first. A one-time key spends one coin, so all others need rescue, and so does the first once it has signed. */
function coinsOf({ status, txs }: ScannedKey, spends: readonly BtcTx[], isUsed: boolean): PqbtcCoin[] {
  // A signed spend that the explorer doesn't show yet takes its coin too.
  const signed = status.use && status.plan ? [status.plan.utxo] : []
  const taken = [...spends.flatMap(({ vin }) => vin), ...signed]
  // Keyed by txid and output place, as one transaction can pay the same address twice and only one
  // of the outputs may be spent.
  const gone = new Set(taken.map(({ txid, vout }) => `${txid}:${vout}`))
  return txs
    .flatMap(({ txid, confirmed, vout }) =>
      vout.flatMap(({ address, value }, place) =>
        address === status.address && !gone.has(`${txid}:${place}`)
          ? [{ txid, vout: place, value, confirmed }]
          : [],
      ),
    )
    .toSorted((one, other) => other.value - one.value)
    .map((coin, rank) => ({ ...coin, needsRescue: isUsed || rank > 0 }))
}

/** What the vault pays to its own keys, planned or on its way: such a key must not be handed out. */
function reservedScripts(scanned: readonly ScannedKey[]): (script: string) => boolean {
  const planned = new Set(
    scanned.flatMap(({ status }) => (status.plan?.outputs ?? []).map(({ script }) => script)),
  )
  // Looks for the script as text within the transaction's hex, so a signed spend still reserves
  // its change key when the plan is no longer there.
  const signed = scanned.flatMap(({ status }) => status.use?.unsignedTx ?? [])
  return (script) => planned.has(script) || signed.some((tx) => tx.includes(script))
}

function nextIndexes(
  scanned: readonly ScannedKey[],
  keys: readonly PqbtcKeyView[],
): Record<PqbtcLevel, number> {
  // One past the highest taken key, so gaps aren't filled: with keys 0 and 3 taken the next is 4.
  // An untouched level gives 0.
  const next = { fast: 0, slow: 0, fast2: 0, slow2: 0 }
  for (const [at, { level, index, hasHistory, spendTxid, reserved }] of keys.entries()) {
    const isTaken = hasHistory || spendTxid !== undefined || reserved || scanned[at]?.status.plan
    if (isTaken) next[level] = Math.max(next[level], index + 1)
  }
  return next
}

function historyOf(scanned: readonly ScannedKey[], own: ReadonlySet<string>): PqbtcHistoryRow[] {
  const rows = new Map<string, PqbtcHistoryRow>()
  const add = (id: string, row: PqbtcHistoryRow) => {
    // A transaction that spends from two own keys turns up under both; the first one scanned keeps
    // the row.
    if (!rows.has(id)) rows.set(id, row)
  }
  const isOwn = ({ address }: { address?: string }) => address !== undefined && own.has(address)
  for (const key of scanned) {
    const { level, index, address } = key.status
    const about = ({ txid, confirmed, time, height }: BtcTx) => ({
      txid,
      level,
      index,
      confirmed,
      ...(time !== undefined && { time }),
      ...(height !== undefined && { height }),
    })
    for (const tx of key.txs) {
      // What the vault pays to itself is change.
      if (tx.vin.some(isOwn)) continue
      for (const [place, output] of tx.vout.entries())
        if (output.address === address)
          add(`${tx.txid}:${place}`, { ...about(tx), kind: 'deposit', amount: output.value })
    }
    for (const tx of spendsOf(key)) {
      // What leaves the vault: outputs to own keys are change, and the anchor is no payment
      // either.
      const paid = tx.vout.filter((output) => !isOwn(output) && output.script !== ANCHOR)
      const fee = tx.fee === undefined ? {} : { fee: tx.fee }
      add(tx.txid, { ...about(tx), kind: 'withdrawal', amount: sumOf(paid), ...fee })
    }
  }
  // `false` sorts as 0, so unconfirmed rows lead, then the greater height. A missing height counts
  // as 0.
  return [...rows.values()].toSorted(
    (one, other) =>
      Number(one.confirmed) - Number(other.confirmed) || (other.height ?? 0) - (one.height ?? 0),
  )
}

const sumOf = (list: readonly { value: number }[]) => list.reduce((sum, { value }) => sum + value, 0)
