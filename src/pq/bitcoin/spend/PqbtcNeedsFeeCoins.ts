import { UserError } from '#lib/UserError.ts'

export class PqbtcNeedsFeeCoins extends UserError<'pqbtc-fee-coins'> {
  override readonly name = 'PqbtcNeedsFeeCoins'
  /** Of the account, for ordinary bitcoin. */
  readonly feeAddress: string

  constructor(feeAddress: string) {
    super(`Speeding up needs ordinary bitcoin at ${feeAddress} (confirmed) to pay the extra fee.`, {
      code: 'pqbtc-fee-coins',
    })
    this.feeAddress = feeAddress
  }
}
