import { buildVaultWitness } from '#core/pq/bitcoin/keys/buildVaultWitness.ts'
import type { Sign } from '#core/pq/bitcoin/keys/puzzle.ts'
import type { VaultLock } from '#core/pq/bitcoin/keys/VaultLock.ts'
import type { VaultSecret } from '#core/pq/bitcoin/keys/VaultSecret.ts'
import { verifyP2wshInput } from '#core/pq/bitcoin/script/verifyP2wshInput.ts'
import { ANCHOR_SCRIPT } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import { cloneTx, serializeTx, txidOf, type VaultTx, vsizeOf } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import type { PqbtcSignedSpend } from '#core/pq/bitcoin/vaultRecords.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { KeyReuseError } from './KeyReuseError.ts'
import type { PqbtcLedger, PqbtcUseRecord } from './pqbtcLedger.ts'

export interface SolvedSpend {
  tx: VaultTx
  /** What the spent vault output holds. */
  value: bigint
  entries: number[]
  signs: Sign[]
  /** Unix seconds. */
  at: number
}

/**
 * Signs a solved spend. The key's use is on record before anything is revealed, and the same spend gives the same bytes
 * again. Nothing leaves that our own verifier refuses.
 */
export async function signAndRecordSpend(
  secret: VaultSecret,
  lock: VaultLock,
  { tx: solved, value, entries, signs, at }: SolvedSpend,
  ledger: PqbtcLedger,
): Promise<PqbtcSignedSpend> {
  const tx = cloneTx(solved)
  const [input, ...others] = tx.inputs
  if (!input || others.length > 0) throw new Error('phase 1 signs single-input spends only')
  if (input.sequence < 0x80000000 || input.sequence >= 0xfffffffe) throw new Error('unexpected nSequence')
  input.witness = []

  await recordUse(ledger, {
    keyId: lock.keyId,
    txid: txidOf(tx),
    unsignedTx: bytesToHex(serializeTx(tx, false)),
    vin: 0,
    amount: String(value),
    entries,
    signs,
    at,
  })
  input.witness = buildVaultWitness(secret, lock, tx, 0, value, entries, signs)
  for (const mode of ['consensus', 'standard'] as const) {
    const result = verifyP2wshInput(tx, 0, { value, script: lock.scriptPubKey }, mode)
    if (!result.ok) throw new Error(`internal: our own spend fails ${mode} verification (${result.error})`)
  }
  return {
    hex: bytesToHex(serializeTx(tx)),
    txid: txidOf(tx),
    vsize: vsizeOf(tx),
    fee: String(tx.outputs.reduce((left, output) => left - output.value, value)),
    anchorVout: tx.outputs.findIndex(({ script }) => equalBytes(script, ANCHOR_SCRIPT)),
  }
}

/** Whoever comes first decides what the key signs, whichever tab it is. */
async function recordUse(ledger: PqbtcLedger, use: PqbtcUseRecord): Promise<void> {
  const stored = await ledger.putIfAbsent('use', use.keyId, use)
  const isSame =
    stored.keyId === use.keyId &&
    stored.txid === use.txid &&
    stored.vin === use.vin &&
    stored.amount === use.amount &&
    String(stored.entries) === String(use.entries) &&
    String(stored.signs) === String(use.signs)
  if (!isSame) throw new KeyReuseError(use.keyId, stored.txid)
}
