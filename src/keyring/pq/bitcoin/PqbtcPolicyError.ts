import { UserError } from '#lib/UserError.ts'

/** The vault's rules forbid the request. Nothing was signed. */
export class PqbtcPolicyError extends UserError<'pqbtc-policy'> {
  override readonly name = 'PqbtcPolicyError'

  constructor(reason: string, options: ErrorOptions = {}) {
    super(`Refusing: ${reason}`, { ...options, code: 'pqbtc-policy' })
  }
}
