/**
 * A sentence that this app wrote for the person; `humanizeError` shows it whole. Never build one from a node's or a
 * service's text: pass that as `cause`, or throw a `ServiceRefusal`.
 */
export class UserError<Code extends string = string> extends Error {
  override readonly name: string = 'UserError'
  /** Stable across languages and rewordings, for code that decides by it. */
  readonly code: Code | undefined

  constructor(message: string, options: ErrorOptions & { code?: Code | undefined } = {}) {
    super(message, options)
    this.code = options.code
  }
}

export function isUserError(error: unknown, code?: string): error is UserError {
  return error instanceof UserError && (code === undefined || error.code === code)
}
