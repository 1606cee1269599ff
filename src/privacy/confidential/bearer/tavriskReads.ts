import { isAddressEqual } from 'viem'

import { monad } from '#chains/evm/monad.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { ReadAccount } from '#privacy/confidential/ConfidentialVersion.ts'
import { stepsToReach, sumOf } from '#privacy/confidential/account/planUpdate.ts'
import {
  type OpenAccount,
  readConfidentialAccount,
} from '#privacy/confidential/account/readConfidentialAccount.ts'
import { registrationMatches, v3Registration } from '#privacy/confidential/contracts/registrations.ts'

import type { TavriskKey } from './tavriskKey.ts'

/** Whether what is registered at its address is this Tavrisk. */
export async function tavriskExists({ account, keys, token, floor }: TavriskKey): Promise<boolean> {
  const registration = await v3Registration(account)
  const bearer = registration?.bearer
  return (
    registrationMatches(registration, keys) &&
    !!bearer &&
    isAddressEqual(bearer.token, token) &&
    bearer.floor === floor
  )
}

export const readTavriskAccount = ({ account, keys }: TavriskKey, wrapper: Hex): Promise<OpenAccount> =>
  readConfidentialAccount(monad(), wrapper, account, keys)

export const tavriskSteps = ({ view, unconsumed }: ReadAccount, amount: bigint): number =>
  stepsToReach(view.available, unconsumed, amount)

/** What can be had without passing over a payment that doesn't open, and what lies behind the first of those. */
export function reachWithoutSkip({ view, unconsumed }: Pick<ReadAccount, 'view' | 'unconsumed'>): {
  withoutSkip: bigint
  behind: bigint
} {
  const first = unconsumed.findIndex(({ kind }) => kind === 'skipped')
  if (first === -1) return { withoutSkip: view.total, behind: 0n }
  return {
    withoutSkip: view.available + sumOf(unconsumed.slice(0, first)),
    behind: sumOf(unconsumed.slice(first)),
  }
}
