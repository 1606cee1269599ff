import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { isUserError } from '#lib/UserError.ts'

/** A node looked at the transaction and turned it down. After any other error nobody knows. */
export const isRefusal = (error: unknown): error is Error =>
  error instanceof ServiceRefusal || isUserError(error)
