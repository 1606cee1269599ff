import { secp256k1 } from '@noble/curves/secp256k1.js'

import { payToKeyHash, payToWitness } from '#core/chains/utxo/outputScript.ts'
import { MAX_FEE_RATE } from '#core/pq/bitcoin/transaction/feeForVsize.ts'
import { ANCHOR_SCRIPT, ANCHOR_VALUE, dustThreshold } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import {
  parseTx,
  serializeTx,
  SIGHASH_ALL,
  sighash,
  txidOf,
  type VaultTx,
  type VaultTxInput,
  vsizeOf,
} from '#core/pq/bitcoin/transaction/VaultTx.ts'
import type { PqbtcBump, PqbtcProvenCoin } from '#core/pq/bitcoin/vaultRecords.ts'
import { assertTrueValue } from '#keyring/chains/utxo/assertTrueValue.ts'
import { unlockingItems } from '#keyring/chains/utxo/unlockingItems.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { PqbtcPolicyError } from './PqbtcPolicyError.ts'
import { MAX_FEE } from './buildPlan.ts'
import type { PqbtcUseRecord } from './pqbtcLedger.ts'
import { isKeyIndex, readSatoshis } from './requestFields.ts'

const MAX_COINS = 20
/** Lets a later bump replace this one. */
const REPLACEABLE = 0xfffffffd

interface Bump {
  use: PqbtcUseRecord
  coins: readonly PqbtcProvenCoin[]
  fee: string
  /** The key of the account's ordinary address. */
  feeKey: Uint8Array
  /** How large a signed spend with those outputs is. */
  parentVsize: (outputScripts: readonly Uint8Array[]) => number
}

/** A transaction that spends the signed one's anchor and pays for both. */
export function signBump({ use, coins, fee: feeText, feeKey, parentVsize }: Bump): PqbtcBump {
  const parent = parseTx(hexToBytes(use.unsignedTx))
  const anchor = parent.outputs.findIndex(
    ({ script, value }) => equalBytes(script, ANCHOR_SCRIPT) && value === ANCHOR_VALUE,
  )
  if (anchor === -1) throw new UserError('That spend has no anchor output.')
  if (!Array.isArray(coins) || coins.length < 1 || coins.length > MAX_COINS)
    throw new PqbtcPolicyError(`a bump needs between 1 and ${MAX_COINS} coins`)
  const fee = readSatoshis(feeText, 'fee')
  const values = readCoins(coins, `${use.txid}:${anchor}`)
  if (fee < 1n || fee > MAX_FEE) throw new PqbtcPolicyError("the bump fee is outside the vault's bounds")

  const keyHash = hash160(secp256k1.getPublicKey(feeKey, true))
  const script = payToWitness(0, keyHash)
  const left = values.reduce((sum, value) => sum + value, ANCHOR_VALUE) - fee
  if (left < dustThreshold(script)) throw new PqbtcPolicyError('the coins do not cover that fee')
  const child: VaultTx = {
    version: 2,
    inputs: [inputOf({ txid: use.txid, vout: anchor }), ...coins.map(inputOf)],
    outputs: [{ script, value: left }],
    lockTime: 0,
  }
  for (const [at, value] of values.entries()) {
    const hash = sighash(child, at + 1, payToKeyHash(keyHash), value)
    ;(child.inputs[at + 1] as VaultTxInput).witness = unlockingItems(hash, feeKey, SIGHASH_ALL)
  }
  const vsize = vsizeOf(child)
  const both = vsize + parentVsize(parent.outputs.map((output) => output.script))
  if (fee > BigInt(MAX_FEE_RATE * both)) throw new PqbtcPolicyError('the bump fee is far above any sane rate')
  return {
    hex: bytesToHex(serializeTx(child)),
    txid: txidOf(child),
    vsize,
    fee: String(fee),
    parentTxid: use.txid,
  }
}

function readCoins(coins: readonly PqbtcProvenCoin[], anchor: string): bigint[] {
  const seen = new Set([anchor])
  return coins.map(({ txid, vout, value: text, previousTxHex }) => {
    if (!/^[0-9a-f]{64}$/i.test(txid) || !isKeyIndex(vout)) throw new PqbtcPolicyError('bad coin')
    const outpoint = `${txid.toLowerCase()}:${vout}`
    if (seen.has(outpoint)) throw new PqbtcPolicyError('a coin is listed twice')
    seen.add(outpoint)
    const value = readSatoshis(text, 'coin value')
    assertTrueValue({ txid, vout, value, previousTxHex })
    return value
  })
}

function inputOf({ txid, vout }: { txid: string; vout: number }): VaultTxInput {
  return { txid: txid.toLowerCase(), vout, sequence: REPLACEABLE, scriptSig: new Uint8Array(), witness: [] }
}
