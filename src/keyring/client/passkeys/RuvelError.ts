export type RuvelErrorCode =
  | 'INPUT_INVALID'
  | 'PRF_UNAVAILABLE'
  | 'PASSKEY_OPERATION_FAILED'
  | 'CRYPTO_UNAVAILABLE'
  | 'VAULT_FORMAT_INVALID'
  | 'DECRYPT_FAILED'

/** Every failure of the passkey secret vault. */
export class RuvelError extends Error {
  override readonly name = 'RuvelError'
  readonly code: RuvelErrorCode

  constructor(code: RuvelErrorCode, message: string, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause })
    this.code = code
  }
}
