import { UserError } from '#lib/UserError.ts'

export type PlanErrorCode =
  | 'amount'
  | 'bad-market'
  | 'paused'
  | 'insufficient-balance'
  | 'no-liquidity'
  | 'subaccount-busy'
  | 'no-route'
  | 'exit-impossible'
  | 'sale-short'
  | 'takes-all'
  | 'exit-too-costly'
  | 'over-limit'
  | 'thin-health'
  | 'no-position'
  | 'off-price'
  | 'quote-unavailable'

/** Screens show it through `planErrorText`. */
export class PlanError extends UserError<PlanErrorCode> {
  override readonly name = 'PlanError'
  readonly info: Readonly<Record<string, string>>

  constructor(code: PlanErrorCode, message: string, info: Readonly<Record<string, string>> = {}) {
    super(message, { code })
    this.info = info
  }
}

export const noAmount = (): PlanError => new PlanError('amount', 'Enter an amount.')

export const badMarket = (reason: string): PlanError =>
  new PlanError('bad-market', `This market cannot be opened in one click: ${reason}.`, { reason })
