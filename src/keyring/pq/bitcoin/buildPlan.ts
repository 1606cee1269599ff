/*
 * Turns a spend request into a complete plan, or refuses it with a policy error. The amounts
 * follow from each other: the output scripts give the size, the size gives the fee, and what is
 * held less fee, anchor and payment is the change. The outputs then make a transaction template
 * whose hash is the plan id. It reads no ledger and no clock, so a stored plan can be checked by
 * building it again and comparing ids.
 */
import type { UtxoTxOutput } from '#core/chains/utxo/transactionCodec.ts'
import { expectedTries } from '#core/pq/bitcoin/layouts/layoutFigures.ts'
import type { VaultLock } from '#core/pq/bitcoin/keys/VaultLock.ts'
import { addressToScript } from '#core/pq/bitcoin/transaction/addressToScript.ts'
import { feeForVsize, MAX_FEE_RATE, MIN_FEE_RATE } from '#core/pq/bitcoin/transaction/feeForVsize.ts'
import {
  ANCHOR_SCRIPT,
  ANCHOR_VALUE,
  dustThreshold,
  estimateSpendVsize,
  spendTemplate,
} from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import { serializeTx, type VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import type {
  PqbtcCoinRef,
  PqbtcNetwork,
  PqbtcPlan,
  PqbtcPlanOutput,
  PqbtcSpendRequest,
} from '#core/pq/bitcoin/vaultRecords.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { sha256 } from '@noble/hashes/sha2.js'

import { PqbtcPolicyError } from './PqbtcPolicyError.ts'
import { isKeyIndex, readSatoshis } from './requestFields.ts'

/**
 * In satoshis, so 0.005 BTC. It caps the total, whatever rate and size led to it.
 */
export const MAX_FEE = 500_000n

/** The vault's rules for a spend. The same request gives the same `planId`, whenever it is asked. */
export function buildPlan(
  request: Omit<PqbtcSpendRequest, 'utxo'> & { utxo: PqbtcCoinRef },
  lock: VaultLock,
  changeLock: VaultLock | null,
  at: number,
): PqbtcPlan {
  const { network, level, index, utxo, feeRate, amount, change } = request
  // Lower-case hex only, so a txid has one accepted spelling.
  if (!/^[0-9a-f]{64}$/.test(utxo.txid) || !isKeyIndex(utxo.vout))
    throw new PqbtcPolicyError('bad vault output')
  const held = readSatoshis(utxo.value, 'vault output value')
  // Written as a negated range so that NaN, which fails both comparisons, is refused as well.
  if (!(feeRate >= MIN_FEE_RATE && feeRate <= MAX_FEE_RATE))
    throw new PqbtcPolicyError(`the fee rate must be between ${MIN_FEE_RATE} and ${MAX_FEE_RATE} sat/vB`)
  const to = readDestination(request.to, network)
  // 'max' and a change key exclude each other, and any other amount requires one. What is left
  // over thus always has a place to go.
  if (amount === 'max' && changeLock) throw new PqbtcPolicyError('sending everything leaves no change')
  if (amount !== 'max' && !changeLock)
    throw new PqbtcPolicyError('a spend that is not the whole output needs a change key')

  const { layout } = lock.path
  // The fee depends on the size, so the scripts have to be known before the amounts are.
  const scripts = [to.script, ...(changeLock ? [changeLock.scriptPubKey] : []), ANCHOR_SCRIPT]
  const vsize = estimateSpendVsize(layout, scripts, lock.witnessScript.length)
  const fee = feeForVsize(feeRate, vsize)
  if (fee > MAX_FEE) throw new PqbtcPolicyError("the fee is above the vault's ceiling")
  // Equality is refused too, as nothing would be left to pay out.
  if (fee + ANCHOR_VALUE >= held) throw new PqbtcPolicyError('this vault output is too small to pay that fee')

  // With 100,000 held and a fee of 4,000, 'max' pays 96,000 less the anchor value.
  const pay = amount === 'max' ? held - fee - ANCHOR_VALUE : readSatoshis(amount, 'amount')
  if (pay < dustThreshold(to.script))
    throw new PqbtcPolicyError('the amount is below what the network relays (dust)')
  // Goes below zero when the amount is more than the coin can bear: 100,000 held, 4,000 fee and
  // 97,000 to pay leave -1,000, less the anchor. The dust test on the change catches that as well.
  const left = held - pay - fee - ANCHOR_VALUE
  if (changeLock && left < dustThreshold(changeLock.scriptPubKey))
    throw new PqbtcPolicyError(
      'the change would be below what the network relays; send less, or send everything',
    )
  if (!changeLock && left !== 0n) throw new PqbtcPolicyError('the amounts do not add up')

  const outputs: PqbtcPlanOutput[] = [
    { role: 'pay', script: bytesToHex(to.script), value: String(pay), address: to.address },
    { role: 'anchor', script: bytesToHex(ANCHOR_SCRIPT), value: String(ANCHOR_VALUE) },
  ]
  if (changeLock && change) {
    const { scriptPubKey, address } = changeLock
    const { level: changeLevel, index: changeIndex } = change
    // Inserted between payment and anchor, which gives the order of `scripts` above. The payment
    // must stay first, since the vault reads the destination from `outputs[0]`.
    outputs.splice(1, 0, {
      role: 'change',
      script: bytesToHex(scriptPubKey),
      value: String(left),
      address,
      change: { level: changeLevel, index: changeIndex },
    })
  }
  const { txid, vout, value } = utxo
  // The plan id covers the coin and the outputs, through the template. `at` and `feeRate` are not
  // hashed themselves; a rate shows only through the fee that it takes from the outputs.
  return {
    v: 1,
    keyId: lock.keyId,
    planId: bytesToHex(sha256(serializeTx(templateOf({ utxo, outputs }), false))),
    network,
    level,
    index,
    utxo: { txid, vout, value },
    outputs,
    fee: String(fee),
    feeRate,
    vsize,
    expectedTries: expectedTries(layout),
    at,
  }
}

/** The transaction as planned, before the search fills in its nonce and locktime. */
export function templateOf({ utxo, outputs }: Pick<PqbtcPlan, 'utxo' | 'outputs'>): VaultTx {
  // Serves both the plan id and the search, so what is searched and signed starts from the
  // transaction that was hashed. Amounts are decimal strings in a plan and become bigints here.
  const { txid, vout, value } = utxo
  return spendTemplate(
    { txid, vout, value: BigInt(value) },
    outputs.map((output): UtxoTxOutput => ({
      script: hexToBytes(output.script),
      value: BigInt(output.value),
    })),
  )
}

function readDestination(to: unknown, network: PqbtcNetwork): { address: string; script: Uint8Array } {
  // The value comes from outside, so its type is tested at run time, and its length before any
  // decoding.
  if (typeof to !== 'string' || to.length > 100) throw new PqbtcPolicyError('bad destination')
  // Spaces around a pasted address are dropped, and the plan keeps the trimmed form.
  const address = to.trim()
  try {
    return { address, script: addressToScript(address, network) }
  } catch (cause) {
    // Decoding errors become policy errors that name the network, with the original kept as the
    // cause.
    const reason = cause instanceof Error ? cause.message : String(cause)
    throw new PqbtcPolicyError(`the destination is not a ${network} address (${reason})`, { cause })
  }
}
