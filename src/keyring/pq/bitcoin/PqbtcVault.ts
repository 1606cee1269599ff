// The keeper of the post-quantum Bitcoin vault. It plans, searches and signs spends for the page, and holds the one rule on
// which the vault stands: a one-time key signs exactly one transaction. What a key did is on record before its signature
// leaves, so neither a crash nor a second tab can make it sign another. The record lives on this device: a phrase that was
// restored elsewhere has to take over from the chain first (`reconcile`).

import { readPastTransaction } from '#core/chains/utxo/utxoTransaction.ts'
import { solveSpend } from '#core/pq/bitcoin/keys/solveSpend.ts'
import type { VaultLock } from '#core/pq/bitcoin/keys/VaultLock.ts'
import { levelInfo } from '#core/pq/bitcoin/layouts/layoutFigures.ts'
import { PQBTC_LEVEL_ORDER } from '#core/pq/bitcoin/layouts/layouts.ts'
import { hardestPosition } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { buildGrindJob, buildPrefixTable } from '#core/pq/bitcoin/search/buildGrindJob.ts'
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import {
  MAX_CHECKED_CANDIDATES,
  SEARCH_LOCKTIME_BASE,
  SEARCH_LOCKTIME_SPAN,
  SEARCH_MAX_NONCE,
} from '#core/pq/bitcoin/search/searchSpace.ts'
import { estimateSpendVsize, SEARCH_SEQUENCE } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import { parseTx, txidOf, type VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import {
  MAX_REPORTED_KEYS,
  type PqbtcBump,
  type PqbtcBumpRequest,
  type PqbtcChangeRef,
  type PqbtcKeyInfo,
  type PqbtcKeyRef,
  type PqbtcKeyStatus,
  type PqbtcLevel,
  type PqbtcLevelInfo,
  type PqbtcNetwork,
  type PqbtcPlan,
  type PqbtcPlanRef,
  type PqbtcProvenCoin,
  type PqbtcScanReport,
  type PqbtcSignedSpend,
  type PqbtcSpendRequest,
} from '#core/pq/bitcoin/vaultRecords.ts'
import { assertTrueValue } from '#keyring/chains/utxo/assertTrueValue.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'

import { KeyReuseError } from './KeyReuseError.ts'
import { buildPlan, templateOf } from './buildPlan.ts'
import type { PqbtcLedger } from './pqbtcLedger.ts'
import { PqbtcPolicyError } from './PqbtcPolicyError.ts'
import { signAndRecordSpend } from './signAndRecordSpend.ts'
import { signBump } from './signBump.ts'
import { VaultKeys, type VaultKeysOptions } from './VaultKeys.ts'

/**
 * Everything besides the ledger and the clock goes on to `VaultKeys`, the seed included.
 */
export interface PqbtcVaultOptions extends VaultKeysOptions {
  ledger: PqbtcLedger
  /** Unix seconds. */
  now?: () => number
}

/** How far past the last key that was handed out a restore from the phrase looks. */
const LOOK_AHEAD = 20
/**
 * Each key costs three ledger reads and perhaps a lock derivation, so one `status` call is capped.
 */
const MAX_STATUS_KEYS = 64

/**
 * A spend goes through `plan`, then `job` and `check` as often as the search needs, then `sign`.
 * `resend` and `bump` work from the `use` record of a signed spend. Ledger records are filed by
 * key id: `plan` is the intended spend, `use` what was signed here, `spent` what `reconcile` was
 * shown from the chain, `change` the key whose spend pays change to this one, and `hw` the highest
 * index handed out.
 */
export class PqbtcVault {
  readonly #keys: VaultKeys
  readonly #ledger: PqbtcLedger
  readonly #now: () => number

  constructor({ ledger, now = () => Math.floor(Date.now() / 1000), ...keys }: PqbtcVaultOptions) {
    this.#keys = new VaultKeys(keys)
    this.#ledger = ledger
    this.#now = now
  }

  /**
   * Only computes the public facts of a key. Unlike `issue`, it leaves the high-water mark alone,
   * so looking at an address does not count as handing it out.
   */
  lock(ref: PqbtcKeyRef): PqbtcKeyInfo {
    return this.#keys.infoOf(ref)
  }

  levels(): PqbtcLevelInfo[] {
    return PQBTC_LEVEL_ORDER.map((level) => levelInfo(level, this.#keys.layouts))
  }

  feeAddress(network: PqbtcNetwork): string {
    return this.#keys.feeAddress(network)
  }

  /**
   * Lists `count` keys from `start` on, so 5 and 3 give the indexes 5, 6 and 7. A bad `start` is
   * refused by the index check in `VaultKeys`. The reads take no lock, so the answer is for
   * display; `plan` and `sign` read the ledger again for themselves.
   */
  async status(
    network: PqbtcNetwork,
    level: PqbtcLevel,
    start: number,
    count: number,
  ): Promise<PqbtcKeyStatus[]> {
    if (!Number.isInteger(count) || count < 1 || count > MAX_STATUS_KEYS)
      throw new PqbtcPolicyError('bad count')
    const keys: PqbtcKeyStatus[] = []
    for (let index = start; index < start + count; index++) {
      const info = this.lock({ network, level, index })
      const [plan, use, spent] = await Promise.all([
        this.#ledger.get('plan', info.keyId),
        this.#ledger.get('use', info.keyId),
        this.#ledger.get('spent', info.keyId),
      ])
      // A record that does not exist leaves its field out entirely. Of a `use` only three fields
      // go to the page; its entries and signs stay behind.
      keys.push({
        ...info,
        ...(plan && { plan }),
        ...(use && { use: { txid: use.txid, unsignedTx: use.unsignedTx, at: use.at } }),
        ...(spent && { spent }),
      })
    }
    return keys
  }

  /**
   * Gives -1 when nothing was handed out, so that index 0 is the first one above the mark. The
   * mark is filed under the key id of index 0, which gives each network and level a mark of its
   * own.
   */
  async highWaterMark(network: PqbtcNetwork, level: PqbtcLevel): Promise<number> {
    const mark = await this.#ledger.get('hw', this.#keys.lockOf({ network, level, index: 0 }).keyId)
    return Number.isInteger(mark) ? (mark as number) : -1
  }

  async issue(ref: PqbtcKeyRef): Promise<PqbtcKeyInfo> {
    const info = this.lock(ref)
    // With no mark the limit is -1 + 20, so index 19 passes and 20 is refused; with a mark of 5
    // the limit is 25. This has to come before `#raise`, which would accept the jump and move the
    // window along with it.
    if (ref.index > (await this.highWaterMark(ref.network, ref.level)) + LOOK_AHEAD)
      throw new PqbtcPolicyError('that address is further ahead than a restore from the phrase would look')
    await this.#raise(ref)
    return info
  }

  /**
   * Takes over what a chain scan found and returns the indexes where the chain and the ledger name
   * different transactions. A bad entry throws midway and keeps what was recorded before it.
   * Running the report again does no harm, because `putIfAbsent` never replaces a `spent` record.
   */
  async reconcile(
    network: PqbtcNetwork,
    level: PqbtcLevel,
    report: readonly PqbtcScanReport[],
  ): Promise<{ conflicts: number[] }> {
    if (!Array.isArray(report) || report.length > MAX_REPORTED_KEYS)
      throw new PqbtcPolicyError('bad scan report')
    const conflicts: number[] = []
    let highest = -1
    for (const { index, spendTx } of report as readonly PqbtcScanReport[]) {
      const { keyId, witnessScript } = this.#keys.lockOf({ network, level, index })
      // A reported key counts towards the mark even when it has no spend, since its address is
      // evidently out in the world.
      highest = Math.max(highest, index)
      if (!spendTx) continue
      const tx = parseTx(hexToBytes(spendTx))
      // The last witness item of a P2WSH input is the script itself, so a match shows that this
      // input spends this key's address. An input without a witness is compared as empty bytes and
      // does not match.
      if (!tx.inputs.some(({ witness }) => equalBytes(witness.at(-1) ?? new Uint8Array(), witnessScript)))
        throw new PqbtcPolicyError('that transaction does not spend this vault key')
      const txid = txidOf(tx)
      const spent = await this.#ledger.putIfAbsent('spent', keyId, { txid })
      const use = await this.#ledger.get('use', keyId)
      // Two cases conflict: an earlier scan recorded another spend of this key, or this device
      // signed a transaction other than the recorded one.
      if (spent.txid !== txid || (use && use.txid !== spent.txid)) conflicts.push(index)
    }
    // An empty report leaves `highest` at -1, and no mark is written.
    if (highest >= 0) await this.#raise({ network, level, index: highest })
    return { conflicts }
  }

  /**
   * Every check comes before the first write, so a refused request leaves the ledger as it was.
   * Asking again for the same spend succeeds and returns the plan stored first, with its original
   * time.
   */
  plan(request: PqbtcSpendRequest): Promise<PqbtcPlan> {
    return alone(async () => {
      const lock = this.#keys.lockOf(request)
      const { network, change } = request
      const changeLock = change && (await this.#changeLock(request, change, lock))
      const plan = buildPlan(request, lock, changeLock, this.#now())
      assertOwnCoin(request.utxo, lock)
      await this.#assertFreshDestination(plan, changeLock)
      // Either record closes the key: `use` for a signature made here, `spent` for one seen on the
      // chain, perhaps made on another device.
      const signed =
        (await this.#ledger.get('use', lock.keyId)) ?? (await this.#ledger.get('spent', lock.keyId))
      if (signed) throw new KeyReuseError(lock.keyId, signed.txid)
      const stored = await this.#ledger.putIfAbsent('plan', lock.keyId, plan)
      // The ids are compared because `putIfAbsent` hands back whichever plan holds the key. A
      // different one stays in place until it is cancelled.
      if (stored.planId !== plan.planId)
        throw new UserError(
          'This vault key is already planned for another transaction. Cancel that one first.',
        )
      // The key being spent may never have been issued on this device, so it counts as handed out
      // from here on.
      await this.#raise(request)
      if (change && changeLock) {
        // Notes which key pays to the change key, for `#changeLock` to consult in later plans. It
        // may replace an earlier payer, but only one whose plan is gone or no longer pays this
        // key.
        await this.#ledger.update('change', changeLock.keyId, () => lock.keyId)
        await this.#raise({ network, ...change })
      }
      return stored
    })
  }

  /**
   * A key that has signed keeps its plan. When `ref` names a plan id that is no longer the stored
   * one, nothing is deleted and no error is raised.
   */
  cancelPlan(ref: PqbtcPlanRef): Promise<void> {
    return alone(async () => {
      const { keyId } = this.#keys.lockOf(ref)
      const use = await this.#ledger.get('use', keyId)
      if (use) throw new KeyReuseError(keyId, use.txid)
      const plan = await this.#ledger.get('plan', keyId)
      // The `change` record stays behind, which is harmless: `#changeLock` looks up the payer's
      // plan and finds none.
      if (isMeant(ref, plan)) await this.#ledger.del('plan', keyId)
    })
  }

  /**
   * Describes the search for one nonce. The locktime stays the template's, because that is what
   * the search varies. Nothing is signed or recorded, so it needs no lock.
   */
  async job(ref: PqbtcPlanRef, nonce: number): Promise<GrindJob> {
    const { lock, template, value } = await this.#loadPlan(ref)
    const tx = placed(template, nonce)
    const table = buildPrefixTable(this.#keys.secretOf(ref))
    return buildGrindJob(tx, 0, lock.witnessScript, value, hardestPosition(lock.path.layout), table)
  }

  /**
   * Tries the candidates in the order given and returns the first locktime that truly solves the
   * spend, or null when none does or the list is empty. A candidate outside the searched range
   * throws once its turn comes.
   */
  async check(ref: PqbtcPlanRef, nonce: number, candidates: readonly number[]): Promise<number | null> {
    if (!Array.isArray(candidates) || candidates.length > MAX_CHECKED_CANDIDATES)
      throw new PqbtcPolicyError('too many candidates')
    const { lock, template, value } = await this.#loadPlan(ref)
    const secret = this.#keys.secretOf(ref)
    for (const locktime of candidates as readonly number[])
      if (solveSpend(secret, lock, placed(template, nonce, locktime), 0, value)) return locktime
    return null
  }

  sign(ref: PqbtcPlanRef, nonce: number, locktime: number): Promise<PqbtcSignedSpend> {
    return alone(async () => {
      // The plan is read again inside the lock, so one that was cancelled or replaced since the
      // search is noticed here.
      const { lock, template, value } = await this.#loadPlan(ref)
      const tx = placed(template, nonce, locktime)
      const spent = await this.#ledger.get('spent', lock.keyId)
      // A spend seen on the chain does not forbid signing that very transaction. The nonce and
      // locktime are part of the txid, so another search result for the same plan is refused.
      if (spent && spent.txid !== txidOf(tx)) throw new KeyReuseError(lock.keyId, spent.txid)
      const secret = this.#keys.secretOf(ref)
      // Solved before anything is recorded: nonces that fail leave the key unused and the plan in
      // place.
      const solution = solveSpend(secret, lock, tx, 0, value)
      if (!solution) throw new UserError('These nonces do not solve the planned transaction.')
      const { entries, signs } = solution
      const spend = { tx, value, entries, signs, at: this.#now() }
      return signAndRecordSpend(secret, lock, spend, this.#ledger)
    })
  }

  /**
   * Produces the signed spend again from its `use` record, without a plan or a search. Null means
   * that this device has not signed with the key.
   */
  async resend(ref: PqbtcKeyRef): Promise<PqbtcSignedSpend | null> {
    const lock = this.#keys.lockOf(ref)
    const use = await this.#ledger.get('use', lock.keyId)
    if (!use) return null
    const { unsignedTx, amount, entries, signs, at } = use
    // Transaction, entries, signs and time all come from the record, so the one-time key covers
    // the same transaction as before.
    const spend = { tx: parseTx(hexToBytes(unsignedTx)), value: BigInt(amount), entries, signs, at }
    return signAndRecordSpend(this.#keys.secretOf(ref), lock, spend, this.#ledger)
  }

  /**
   * Only the fee key is handed to the signing here. The vault key contributes its public lock and
   * its recorded spend, so speeding up does not touch the one-signature rule.
   */
  async bump(request: PqbtcBumpRequest): Promise<PqbtcBump> {
    const { network, coins, fee } = request
    const { keyId, witnessScript, path } = this.#keys.lockOf(request)
    const use = await this.#ledger.get('use', keyId)
    if (!use) throw new UserError('This vault key has not signed a spend, so there is nothing to speed up.')
    const parentVsize = (scripts: readonly Uint8Array[]) =>
      estimateSpendVsize(path.layout, scripts, witnessScript.length)
    return this.#keys.withFeeKey(network, (feeKey) => signBump({ use, coins, fee, feeKey, parentVsize }))
  }

  /** The mark never goes down, whatever another tab does at the same time. */
  async #raise({ network, level, index }: PqbtcKeyRef): Promise<void> {
    const { keyId } = this.#keys.lockOf({ network, level, index: 0 })
    // The comparison runs inside the ledger's update instead of after a separate read. A mark of 7
    // stays 7 when 5 is raised and becomes 9 when 9 is; a missing mark becomes the index.
    await this.#ledger.update('hw', keyId, (mark) =>
      Number.isInteger(mark) ? Math.max(mark as number, index) : index,
    )
  }

  /**
   * Decides whether a key may receive the change of this spend. It must be another key, later in
   * its level if that is the level being spent, within reach of a restore, unused, and not
   * awaiting change from another planned spend.
   */
  async #changeLock(spent: PqbtcKeyRef, change: PqbtcChangeRef, spentLock: VaultLock): Promise<VaultLock> {
    const lock = this.#keys.lockOf({ network: spent.network, ...change })
    if (lock.keyId === spentLock.keyId)
      throw new PqbtcPolicyError('change cannot return to the key being spent')
    const isSameLevel = change.level === spent.level
    // Order matters only within one level, since each level counts its own keys. Spending index 4
    // allows change to 5 or later there, but to index 0 of another level.
    if (isSameLevel && change.index <= spent.index)
      throw new PqbtcPolicyError('change goes forward, to an unused key')
    const mark = await this.highWaterMark(spent.network, change.level)
    // The spent index counts because `plan` raises the mark to it anyway. Spending index 7 with a
    // mark of 2 allows change up to 27; a different level with no mark allows up to 19.
    if (change.index > Math.max(mark, isSameLevel ? spent.index : -1) + LOOK_AHEAD)
      throw new PqbtcPolicyError('the change key is further ahead than a restore from the phrase would look')
    if (await this.#isUsed(lock.keyId)) throw new PqbtcPolicyError('the change key has already been used')
    // A key can spend only one coin, so change from a second spend would be lost.
    const payer = await this.#ledger.get('change', lock.keyId)
    // The same payer may plan again with the same change key. For another payer the claim lasts
    // only as long as its plan is stored.
    const other = payer && payer !== spentLock.keyId ? await this.#ledger.get('plan', payer) : undefined
    // The payer may have been planned anew without this change, so its present outputs decide, not
    // the `change` record alone.
    if (other?.outputs.some(({ script }) => script === bytesToHex(lock.scriptPubKey)))
      throw new PqbtcPolicyError('the change key already waits for the change of another spend')
    return lock
  }

  /** The person may paste an old address of their own vault. What goes there can't be spent any more. */
  async #assertFreshDestination({ keyId, outputs }: PqbtcPlan, changeLock: VaultLock | null): Promise<void> {
    // `outputs[0]` is the payment, which `buildPlan` puts first. The pattern is a P2WSH script:
    // 0020 and a 32-byte hash in hex, which is compared with key ids. Other kinds of address
    // cannot be vault keys and pass.
    const [, paidKeyId] = /^0020(.{64})$/.exec(outputs[0]?.script ?? '') ?? []
    if (!paidKeyId) return
    // Payment and change on the same key would leave two coins where only one can be spent.
    if (paidKeyId === keyId || paidKeyId === changeLock?.keyId || (await this.#isUsed(paidKeyId)))
      throw new PqbtcPolicyError('the destination is a vault address that is already used')
  }

  async #isUsed(keyId: string): Promise<boolean> {
    return Boolean((await this.#ledger.get('use', keyId)) ?? (await this.#ledger.get('spent', keyId)))
  }

  /** Only what today's rules would plan again may be signed. */
  async #loadPlan(ref: PqbtcPlanRef): Promise<{ lock: VaultLock; template: VaultTx; value: bigint }> {
    const lock = this.#keys.lockOf(ref)
    const stored = await this.#ledger.get('plan', lock.keyId)
    if (!stored) throw new UserError('There is no planned spend for this vault key.')
    if (!isMeant(ref, stored))
      throw new UserError('Another payment was planned for this vault key since. Nothing was signed.')
    const { network, level, index, utxo, feeRate, outputs } = stored
    const pay = outputs.find((output) => output.role === 'pay')
    if (!pay || network !== ref.network || level !== ref.level || index !== ref.index)
      throw new PqbtcPolicyError('the stored plan does not belong to this key')
    // A plan without a change output was a spend of everything, so it is rebuilt below with 'max'.
    const change = outputs.find((output) => output.role === 'change')?.change ?? null
    const changeLock = change && this.#keys.lockOf({ network, ...change })
    const request = { network, level, index, utxo, feeRate, to: pay.address, change }
    // Rebuilding applies the current rules to the stored request. For 'max' the payment is
    // computed afresh, so an altered stored value gives another plan id and is refused. The caller
    // gets the template of this rebuilt plan, not the stored outputs.
    const plan = buildPlan({ ...request, amount: change ? pay.value : 'max' }, lock, changeLock, stored.at)
    if (plan.planId !== stored.planId)
      throw new PqbtcPolicyError('the stored plan fails its own policy check')
    return { lock, template: templateOf(plan), value: BigInt(utxo.value) }
  }
}

/** Another tab may have replaced the plan since the person confirmed it. */
const isMeant = ({ planId }: PqbtcPlanRef, plan: PqbtcPlan | undefined): boolean =>
  planId === undefined || planId === plan?.planId

/** The signature covers both value and script: one over anything else would be void, and the key used up. */
function assertOwnCoin({ txid, vout, value, previousTxHex }: PqbtcProvenCoin, lock: VaultLock): void {
  assertTrueValue({ txid, vout, value: BigInt(value), previousTxHex })
  // An output number that the previous transaction does not have gives no script and is refused
  // below.
  const { script } = readPastTransaction(previousTxHex).outputs[vout] ?? {}
  if (!script || !equalBytes(script, lock.scriptPubKey))
    throw new PqbtcPolicyError('that coin does not belong to this vault key')
}

/** One at a time, in all tabs: what was cancelled can't be signed a moment later. */
function alone<Result>(work: () => Promise<Result>): Promise<Result> {
  // None of the work passed in calls `alone` again, so the lock need not be re-entrant. Keep it so
  // when adding methods.
  return withLock('zelvar-pqbtc', work)
}

/** The transaction at one place of the search. */
function placed(template: VaultTx, nonce: number, locktime?: number): VaultTx {
  if (!Number.isInteger(nonce) || nonce < 1 || nonce > SEARCH_MAX_NONCE)
    throw new PqbtcPolicyError('bad search nonce')
  // The range is half open: the base itself is allowed, base plus span is not.
  const isSearched = (value: number) =>
    Number.isInteger(value) &&
    value >= SEARCH_LOCKTIME_BASE &&
    value < SEARCH_LOCKTIME_BASE + SEARCH_LOCKTIME_SPAN
  if (locktime !== undefined && !isSearched(locktime)) throw new PqbtcPolicyError('bad locktime')
  // The nonce travels in the input sequence, so nonce 3 gives `SEARCH_SEQUENCE + 3` and each nonce
  // makes a different transaction. The inputs are copied and the template stays unchanged for the
  // next attempt.
  const inputs = template.inputs.map((input) => ({ ...input, sequence: SEARCH_SEQUENCE + nonce }))
  return { ...template, inputs, lockTime: locktime ?? template.lockTime }
}
