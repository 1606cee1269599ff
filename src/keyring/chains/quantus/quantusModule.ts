import { ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'

import {
  quantusAccountId,
  quantusAddress,
  quantusAddressToAccountId,
} from '#core/chains/quantus/quantusAddress.ts'
import {
  type QuantusTransferFields,
  encodeQuantusExtrinsic,
  quantusSigningPayload,
} from '#core/chains/quantus/quantusTransfer.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

// All that is particular to Quantus, for which no published module exists: how keys come from a phrase, how accounts are
// named, how a transfer is written. It follows our reading of that network, and was never tried against it.

export interface QuantusModuleAccount {
  address: string
  accountId: Uint8Array
  /** The caller wipes it. */
  secretKey: Uint8Array
}

/** Numbers cross as text where they may be large. */
export interface QuantusTransferDescription extends Omit<
  QuantusTransferFields,
  'recipient' | 'amount' | 'tip'
> {
  scheme: 'ml-dsa-87'
  recipient: string
  amount: string
  tip: string
}

export function deriveQuantusAccount(phrase: string, account: number): QuantusModuleAccount {
  const { publicKey, secretKey } = keysOf(phrase, account)
  const accountId = quantusAccountId(publicKey)
  return { address: quantusAddress(accountId), accountId, secretKey }
}

/** The whole extrinsic, ready to be sent. */
export function signQuantusExtrinsic(
  phrase: string,
  description: QuantusTransferDescription,
  account: number,
): Uint8Array {
  const transfer: QuantusTransferFields = {
    ...description,
    recipient: quantusAddressToAccountId(description.recipient),
    amount: BigInt(description.amount),
    tip: BigInt(description.tip),
  }
  const { publicKey, secretKey } = keysOf(phrase, account)
  try {
    const signature = ml_dsa87.sign(quantusSigningPayload(transfer), secretKey)
    return encodeQuantusExtrinsic(transfer, { accountId: quantusAccountId(publicKey), publicKey, signature })
  } finally {
    wipe(secretKey)
  }
}

function keysOf(phrase: string, account: number): { publicKey: Uint8Array; secretKey: Uint8Array } {
  const words = utf8ToBytes(phrase)
  const seed = hkdfSha256(words, { salt: 'ZELVAR-QN-k8', info: `zelvar/pq/v1/ml-dsa-87/quantus/${account}` })
  try {
    return ml_dsa87.keygen(seed)
  } finally {
    wipe(words, seed)
  }
}
