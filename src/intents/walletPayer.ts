import { type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import type { SourceRow } from './core/buildSources.ts'
import type { IntentKind } from './core/intentChains.ts'
import type { IntentToken } from './core/intentTokens.ts'
import {
  type Deposit,
  payIntentsDeposit,
  payIntentsDepositNear,
  payIntentsDepositQuantus,
  payIntentsDepositStarknet,
} from './payIntentsDeposit.ts'
import { intentsT as t } from './texts.ts'

export interface Payer {
  (deposit: Deposit): Promise<Outcome>
  /** The EVM or Solana holding that it pays from. */
  readonly row?: SourceRow
}

const COIN_PAYERS: Partial<Record<IntentKind, Payer>> = {
  near: payIntentsDepositNear,
  quantus: payIntentsDepositQuantus,
  starknet: payIntentsDepositStarknet,
}

/** How the wallet itself pays a deposit of this asset. Nothing for one that goes through its chain's send screen. */
export function walletPayer(token: IntentToken, row: SourceRow | undefined): Payer | undefined {
  // These payers move the chain's coin: given a token's amount, they would pay as many NEAR or STRK.
  if (!row) return token.contract === null ? COIN_PAYERS[token.kind] : undefined
  // The quote was for the catalogue's units.
  if (row.token.decimals !== token.decimals)
    return async () => unsent(new UserError(t('deposit.otherUnits', { symbol: token.symbol })))
  return Object.assign((deposit: Deposit) => payIntentsDeposit(row, deposit), { row })
}
