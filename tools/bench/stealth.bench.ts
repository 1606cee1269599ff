import { secp256k1 } from '@noble/curves/secp256k1.js'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'

import { STEALTH_SCHEME_HYBRID, STEALTH_SCHEME_SECP256K1 } from '#core/privacy/stealth/stealthSchemes.ts'
import { encodeAnnouncement } from '#core/privacy/stealth/stealthRecords.ts'
import { nativeStealthMetadata } from '#core/privacy/stealth/stealthMetadata.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { makeStealthAddress } from '#privacy/stealth/makeStealthAddress.ts'
import { matchEnvelopes } from '#privacy/stealth/matchEnvelopes.ts'

import { ratio } from './ratio.ts'

const person = () => {
  const [spending, viewing] = [secp256k1.keygen(), secp256k1.keygen()]
  const mlkem = ml_kem1024.keygen()
  const view = {
    viewingKey: viewing.secretKey,
    spendingPublicKey: spending.publicKey,
    mlkemSecretKey: mlkem.secretKey,
  }
  const meta = {
    spendingPublicKey: spending.publicKey,
    viewingPublicKey: viewing.publicKey,
    mlkemPublicKey: mlkem.publicKey,
  }
  return { view, meta }
}

const [payee, reader] = [person(), person()]
/** Other people's payments, as a scan mostly meets them: half of each scheme. */
const announced = Array.from({ length: 200 }, (_, at) => {
  const schemeId = at % 2 === 0 ? STEALTH_SCHEME_SECP256K1 : STEALTH_SCHEME_HYBRID
  const { stealthAddress, ephemeralPubKey, viewTag } = makeStealthAddress(payee.meta, schemeId)
  const metadata = nativeStealthMetadata(viewTag, 1n)
  const record = encodeAnnouncement({ schemeId, stealthAddress, ephemeralPubKey, metadata })
  return { ephemeralPubKey, envelope: { payload: bytesTo0x(record), txHash: bytesTo0x(new Uint8Array(32)) } }
})
const envelopes = announced.map(({ envelope }) => envelope)

function bare() {
  for (const { ephemeralPubKey } of announced) {
    secp256k1.getSharedSecret(reader.view.viewingKey, ephemeralPubKey.subarray(0, 33), true)
    if (ephemeralPubKey.length > 33)
      ml_kem1024.decapsulate(ephemeralPubKey.subarray(33), reader.view.mlkemSecretKey)
  }
}

export const bench = async () => ({
  'Matching fetched stealth announcements against their bare ECDH and ML-KEM decapsulations (at most 1.2)':
    await ratio(() => matchEnvelopes(reader.view, 1n, envelopes, 0, () => false), bare),
})
