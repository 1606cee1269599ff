/*
 * Maps mail generations to their pairs of KEM and signature suite, and decides which suite ids may
 * be used at all. The policy check builds on the same KEM lookup, so a KEM without a generation is
 * refused as well.
 */
import { UserError } from '#lib/UserError.ts'

import type { KemSuite } from './KemSuite.ts'
import { KEM_MLKEM1024_HQC1 } from './kemSuites.ts'
import { KEM_MLKEM1024 } from './mlKem1024.ts'
import { SIG_MLDSA87_ED25519, SIG_MLDSA87_SLHDSA_ED25519, type SignatureSuite } from './signatureSuites.ts'

/** An account publishes generation 1, and announces generation 2 with an upgrade notice. */
export type MailGeneration = 1 | 2

export function mailSuitesForGeneration(generation: MailGeneration): { kem: KemSuite; sig: SignatureSuite } {
  if (generation === 1) return { kem: KEM_MLKEM1024, sig: SIG_MLDSA87_ED25519 }
  if (generation === 2) return { kem: KEM_MLKEM1024_HQC1, sig: SIG_MLDSA87_SLHDSA_ED25519 }
  throw new Error(`unknown mail generation ${String(generation)}`)
}

/**
 * Null covers a missing id as well as suites that exist but belong to no generation, such as
 * `KEM_NONE`.
 */
export function generationOfKem(kemId: number | undefined): MailGeneration | null {
  if (kemId === KEM_MLKEM1024.id) return 1
  return kemId === KEM_MLKEM1024_HQC1.id ? 2 : null
}

/** The suite policy: nobody is talked down to keys that a quantum computer breaks. */
export function requireMailSuites(kemId: number, sigId: number): void {
  // The two ids are judged separately, so this check doesn't demand that both belong to the same
  // generation.
  if (generationOfKem(kemId) === null)
    throw new UserError('refusing a bundle or envelope that is not ML-KEM-1024')
  if (sigId !== SIG_MLDSA87_ED25519.id && sigId !== SIG_MLDSA87_SLHDSA_ED25519.id)
    throw new UserError('refusing a bundle or envelope that is not ML-DSA-87 + Ed25519')
}
