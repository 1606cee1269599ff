import { UserError } from '#lib/UserError.ts'

/**
 * "pending": the nonce hasn't moved, so the operation may still be included. "unknown": its outcome can't be read.
 * "reverted": it ran, and nothing moved.
 */
export type GaslessStage = 'pending' | 'unknown' | 'reverted'

export class GaslessError extends UserError {
  override readonly name = 'GaslessError'
  readonly stage: GaslessStage
  readonly fate: 'unsure' | 'reverted'

  constructor(message: string, stage: GaslessStage) {
    super(message)
    this.stage = stage
    this.fate = stage === 'reverted' ? 'reverted' : 'unsure'
  }
}
