import type { ChainDescriptor } from '#core/chains/chains.ts'
import { parseSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'
import { attempt } from '#lib/attempt.ts'
import { UserError } from '#lib/UserError.ts'

import { type StaticClassification, needsSimulation } from './core/classify/classification.ts'
import { classifySolanaTransaction } from './core/classify/classifySolanaTransaction.ts'
import type { SolanaGuardOptions } from './core/guardOptions.ts'
import { guardSolanaInstructions } from './core/guardSolanaInstructions.ts'
import type { SolanaTxInspection } from './core/review/inspection.ts'
import { guardError, sentence } from './core/sentences.ts'
import { signerIndexOf } from './core/signerIndexOf.ts'
import { checkSimulatedChanges, checkStaticDebits, solCapOf } from './core/spendingCaps.ts'
import { SolanaInspectionUnavailable, inspectSolanaMessage } from './inspectSolanaMessage.ts'

export interface GuardVerdict {
  /** False when the node could not simulate and the wallet read every instruction itself; `notes` then says so first. */
  readonly simulated: boolean
  readonly inspection: SolanaTxInspection | undefined
  readonly classification: StaticClassification
  readonly notes: readonly string[]
}

/** The transaction fails in simulation. */
export class WouldFailError extends UserError {
  readonly simError: string

  constructor(simError: string) {
    super(sentence('sign.wouldFail', { error: simError }), { code: 'sign.wouldFail' })
    this.simError = simError
  }
}

/** The one decision before a signature on somebody else's message: all three layers, then the caller's caps. */
export async function verifySolanaMessageForSigning(
  chain: ChainDescriptor,
  message: Uint8Array,
  options: SolanaGuardOptions,
): Promise<GuardVerdict> {
  const { feePayer: owner, shape, input, allowedTokenSources = [], inspectChain = chain } = options
  if (shape !== 'dapp' && (!input || input.amountRaw < 0n)) throw guardError('sign.noInput')
  const parsed = attempt(() => parseSolanaMessage(message))
  if (!parsed) throw guardError('sign.unreadable')
  const maxLamportsOut = solCapOf(options)
  guardSolanaInstructions(message, owner, { allowedTokenSources, maxLamportsOut, shape })
  if (signerIndexOf(parsed, owner) < 0) throw guardError('sign.notSigner')
  const classification = classifySolanaTransaction(message, owner, { input, maxLamportsOut })

  let inspection: SolanaTxInspection
  try {
    inspection = await inspectSolanaMessage(inspectChain, message, owner)
  } catch (error) {
    if (error instanceof SolanaInspectionUnavailable) return verifyUnsimulated(classification, options, error)
    throw error
  }
  if (inspection.simError !== undefined) throw new WouldFailError(inspection.simError)
  const [hazard] = inspection.hazards
  if (hazard) throw guardError('refusing', { why: hazard })
  checkSimulatedChanges(inspection, options)
  return { simulated: true, inspection, classification, notes: [] }
}

function verifyUnsimulated(
  classification: StaticClassification,
  options: SolanaGuardOptions,
  { message: reason }: SolanaInspectionUnavailable,
): GuardVerdict {
  if (needsSimulation(classification)) {
    const [what] = classification.simRequired
    throw guardError('sign.unsimulated', {
      message: what ? sentence('sign.because', { reason, what }) : reason,
    })
  }
  checkStaticDebits(classification, options)
  const note = sentence(classification.tier === 'A' ? 'note.notSimSimple' : 'note.notSimKnown')
  return { simulated: false, inspection: undefined, classification, notes: [note, ...classification.notes] }
}
