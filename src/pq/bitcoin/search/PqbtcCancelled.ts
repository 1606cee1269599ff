/*
 * A type of its own lets callers tell a cancelled search from a failed one.
 */
import { UserError } from '#lib/UserError.ts'

export class PqbtcCancelled extends UserError<'pqbtc-cancelled'> {
  override readonly name = 'PqbtcCancelled'

  constructor() {
    super('The search was cancelled. Nothing was signed.', { code: 'pqbtc-cancelled' })
  }
}
