/*
 * Defines the KEM suites besides plain ML-KEM-1024 and finds any of them by id. Callers get sizes
 * and operations from the suite found, so they need no code of their own for each KEM.
 */
import { HQC1, HQC5 } from '#core/mail/hqc/hqcParams.ts'
import { makeHqcKem } from '#core/mail/hqc/makeHqcKem.ts'

import type { KemSuite } from './KemSuite.ts'
import { makeHybridKem } from './makeHybridKem.ts'
import { KEM_MLKEM1024 } from './mlKem1024.ts'

/** Protects nothing; the suite policy refuses it. */
export const KEM_NONE: KemSuite = {
  id: 0,
  publicKeyBytes: 0,
  secretKeyBytes: 0,
  cipherTextBytes: 0,
  seedBytes: 0,
  keygen: () => ({ publicKey: new Uint8Array(), secretKey: new Uint8Array() }),
  encapsulate: () => ({ cipherText: new Uint8Array(), sharedSecret: new Uint8Array(32) }),
  decapsulate: () => new Uint8Array(32),
}

/**
 * The id also enters the key derivation, so changing it changes every shared secret.
 */
export const KEM_MLKEM1024_HQC1 = makeHybridKem(3, makeHqcKem(HQC1))

/** Its ciphertext leaves no room in one payload; the suite policy refuses it. */
export const KEM_MLKEM1024_HQC5 = makeHybridKem(4, makeHqcKem(HQC5))

export function kemSuiteById(id: number): KemSuite {
  // Applies no policy: id 0 finds `KEM_NONE` here, and it takes `requireMailSuites` to refuse it.
  const suite = [KEM_NONE, KEM_MLKEM1024, KEM_MLKEM1024_HQC1, KEM_MLKEM1024_HQC5].find((one) => one.id === id)
  if (!suite) throw new Error(`unsupported KEM id ${id}`)
  return suite
}
