// Which passkey contract an account runs, by its EIP-7702 delegation designator.

import { smartAccounts } from '#config/deployment/smartAccounts.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import type { PasskeyVersion } from './core/accountAbi.ts'
import { smartAccountT as t } from './texts.ts'

export const PASSKEY_ACCOUNT_V1 = smartAccounts.passkeyAccountV1 as Hex
export const PASSKEY_ACCOUNT_V2 = smartAccounts.passkeyAccountV2 as Hex

const delegationDesignator = (contract: Hex) => `0xef0100${contract.slice(2).toLowerCase()}`

/** 0 for an account without code, or with another contract's. */
export function passkeyVersionOfCode(code: string | undefined): PasskeyVersion | 0 {
  const runs = (contract: Hex) => code?.toLowerCase() === delegationDesignator(contract)
  return runs(PASSKEY_ACCOUNT_V2) ? 2 : runs(PASSKEY_ACCOUNT_V1) ? 1 : 0
}

export const isPasskeyDelegated = (code: string | undefined): boolean => passkeyVersionOfCode(code) !== 0

/** Whether the account has yet to be pointed at version 2. Throws where that would displace another contract. */
export function needsPasskeyDelegation(code: string | undefined): boolean {
  if (code && code !== '0x' && !isPasskeyDelegated(code)) throw new UserError(t('err.otherContract'))
  return passkeyVersionOfCode(code) !== 2
}
