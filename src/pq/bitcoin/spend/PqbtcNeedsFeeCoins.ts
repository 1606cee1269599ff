/*
 * Tells the user that a speed-up lacks ordinary coins, and carries the address to fund, so that
 * callers needn't parse the message.
 */
import { UserError } from '#lib/UserError.ts'

export class PqbtcNeedsFeeCoins extends UserError<'pqbtc-fee-coins'> {
  override readonly name = 'PqbtcNeedsFeeCoins'
  /** The account's ordinary Bitcoin address. */
  readonly feeAddress: string

  constructor(feeAddress: string) {
    super(`Speeding up needs ordinary bitcoin at ${feeAddress} (confirmed) to pay the extra fee.`, {
      code: 'pqbtc-fee-coins',
    })
    this.feeAddress = feeAddress
  }
}
