import { randomBytes } from '@noble/hashes/utils.js'

import { HQC1 } from '#core/mail/hqc/hqcParams.ts'
import { makeHqcKem } from '#core/mail/hqc/makeHqcKem.ts'
import { VAULT_STRENGTH } from '#keyring/core/vault.ts'
import { argon2id } from '#lib/crypto/argon2id.ts'

import { ratio } from './ratio.ts'

const hqc = makeHqcKem(HQC1)
const { publicKey, secretKey } = hqc.keygen(randomBytes(32))
const { mMiB, t, p } = VAULT_STRENGTH

/** Every generation-2 hello in a bucket costs its readers one decapsulation. */
export const bench = async () => ({
  "HQC-1 encapsulation and decapsulation against an unlock's password hash (at most 0.2)": await ratio(
    () =>
      hqc.decapsulate(
        hqc.encapsulate(publicKey, { m: randomBytes(16), salt: randomBytes(16) }).cipherText,
        secretKey,
      ),
    () => argon2id(randomBytes(16), new Uint8Array(16), { memoryKiB: mMiB * 1024, passes: t, lanes: p }),
  ),
})
