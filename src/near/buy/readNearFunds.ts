import { getNearBalance } from '#chains/near/nearAccountReads.ts'
import { getNearFtBalance } from '#chains/near/nearTokenReads.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import type { NearFunds } from './core/buyMath.ts'
import { buyFlowT as t } from './flowTexts.ts'

/** Throws unless both balances could be read. */
export async function readNearFunds(accountId: string, fetch?: Fetch): Promise<NearFunds> {
  const [balance, wnear] = await Promise.all([
    getNearBalance(accountId, fetch),
    getNearFtBalance(WRAP_NEAR, accountId, fetch).catch(() => undefined),
  ])
  if (!balance.available || wnear === undefined) throw new UserError(t('balanceUnread'))
  return { spendable: balance.spendableYocto, wnear }
}
