import { UserError } from '#lib/UserError.ts'

/** What a one-time key reveals in a second spend would let others forge a third. The page knows it by its code. */
export class KeyReuseError extends UserError<'pqbtc-key-reuse'> {
  override readonly name = 'KeyReuseError'
  readonly keyId: string
  readonly firstTxid: string

  constructor(keyId: string, firstTxid: string) {
    super(
      `one-time key ${keyId.slice(0, 16)}… already signed transaction ${firstTxid}; it must never sign another`,
      { code: 'pqbtc-key-reuse' },
    )
    this.keyId = keyId
    this.firstTxid = firstTxid
  }
}
