import { ServiceRefusal } from './ServiceRefusal.ts'
import { UserError } from './UserError.ts'

/** Cloning an error would lose its class, and with it who wrote its text. */
export interface ErrorReport {
  error: string
  /** What a `UserError` says of itself. */
  own?: { code: string | undefined }
  /** Who answered with a `ServiceRefusal`. */
  service?: string
}

/** Leaves out the stack and the cause, which may hold secrets that the worker was working on. */
export function reportOf(error: unknown): ErrorReport {
  if (error instanceof UserError) return { error: error.message, own: { code: (error as UserError).code } }
  if (error instanceof ServiceRefusal) return { error: error.message, service: error.service }
  return { error: error instanceof Error ? error.message : String(error) }
}

export function errorOf({ error, own, service }: ErrorReport): Error {
  if (own) return new UserError(error, own)
  return service === undefined ? new Error(error) : new ServiceRefusal(service, error)
}
