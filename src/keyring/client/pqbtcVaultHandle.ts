/*
 * Binds a keyring client to one account, so that callers use the pqbtc methods without passing the
 * account id each time. The handle keeps no state besides the client and the id: a call puts the
 * id before its own arguments and goes to `client.call` under the protocol's name.
 */
import type { PqbtcMethods } from '#keyring/protocol/pqbtc.ts'

import type { KeyringClient } from './KeyringClient.ts'

/**
 * Drops the leading `accountId` from a protocol method's parameters and makes its result a
 * promise. A method whose first parameter can't take a string becomes `never`.
 */
type Call<Name extends keyof PqbtcMethods> = PqbtcMethods[Name] extends (
  accountId: string,
  ...rest: infer Rest
) => infer Result
  ? (...rest: Rest) => Promise<Result>
  : never

export interface PqbtcVaultHandle {
  readonly lock: Call<'pqbtcLock'>
  readonly levels: Call<'pqbtcLevels'>
  readonly status: Call<'pqbtcStatus'>
  readonly highWater: Call<'pqbtcHighWater'>
  readonly issue: Call<'pqbtcIssue'>
  readonly reconcile: Call<'pqbtcReconcile'>
  readonly plan: Call<'pqbtcPlan'>
  readonly cancelPlan: Call<'pqbtcCancelPlan'>
  readonly job: Call<'pqbtcJob'>
  readonly check: Call<'pqbtcCheck'>
  readonly sign: Call<'signPqbtcSpend'>
  readonly resend: Call<'pqbtcResend'>
  readonly feeAddress: Call<'pqbtcFeeAddress'>
  readonly bump: Call<'signPqbtcBump'>
}

export function pqbtcVaultHandle(client: KeyringClient, accountId: string): PqbtcVaultHandle {
  // The cast is needed because the collected arguments are `unknown[]`; `Name` ties the result to
  // the right signature.
  const to = <Name extends keyof PqbtcMethods>(name: Name) =>
    ((...rest: unknown[]) => client.call(name, [accountId, ...rest])) as Call<Name>
  return {
    lock: to('pqbtcLock'),
    levels: to('pqbtcLevels'),
    status: to('pqbtcStatus'),
    highWater: to('pqbtcHighWater'),
    issue: to('pqbtcIssue'),
    reconcile: to('pqbtcReconcile'),
    plan: to('pqbtcPlan'),
    cancelPlan: to('pqbtcCancelPlan'),
    job: to('pqbtcJob'),
    check: to('pqbtcCheck'),
    sign: to('signPqbtcSpend'),
    resend: to('pqbtcResend'),
    feeAddress: to('pqbtcFeeAddress'),
    bump: to('signPqbtcBump'),
  }
}
