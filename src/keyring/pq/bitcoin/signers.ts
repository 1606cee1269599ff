import { pqBitcoin } from '#config/deployment/pqBitcoin.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

import { pqbtcLedger } from './pqbtcLedger.ts'
import { PqbtcVault } from './PqbtcVault.ts'

const NO_PHRASE = 'Imported-key accounts have no phrase to derive a Bitcoin vault from'

export const pqbtcLock: Signer<'pqbtcLock'> = (context, accountId, ref) =>
  withVault(context, accountId, (vault) => vault.lock(ref))

export const pqbtcLevels: Signer<'pqbtcLevels'> = (context, accountId) =>
  withVault(context, accountId, (vault) => vault.levels())

export const pqbtcStatus: Signer<'pqbtcStatus'> = (context, accountId, network, level, start, count) =>
  withVault(context, accountId, (vault) => vault.status(network, level, start, count))

export const pqbtcHighWater: Signer<'pqbtcHighWater'> = (context, accountId, network, level) =>
  withVault(context, accountId, (vault) => vault.highWaterMark(network, level))

export const pqbtcIssue: Signer<'pqbtcIssue'> = (context, accountId, ref) =>
  withVault(context, accountId, (vault) => vault.issue(ref))

export const pqbtcReconcile: Signer<'pqbtcReconcile'> = (context, accountId, network, level, report) =>
  withVault(context, accountId, (vault) => vault.reconcile(network, level, report))

export const pqbtcPlan: Signer<'pqbtcPlan'> = (context, accountId, request) =>
  withVault(context, accountId, (vault) => vault.plan(request))

export const pqbtcCancelPlan: Signer<'pqbtcCancelPlan'> = (context, accountId, ref) =>
  withVault(context, accountId, (vault) => vault.cancelPlan(ref))

export const pqbtcJob: Signer<'pqbtcJob'> = (context, accountId, ref, nonce) =>
  withVault(context, accountId, (vault) => vault.job(ref, nonce))

export const pqbtcCheck: Signer<'pqbtcCheck'> = (context, accountId, ref, nonce, candidates) =>
  withVault(context, accountId, (vault) => vault.check(ref, nonce, candidates))

export const signPqbtcSpend: Signer<'signPqbtcSpend'> = (context, accountId, ref, nonce, locktime) =>
  withVault(context, accountId, (vault) => vault.sign(ref, nonce, locktime))

export const pqbtcResend: Signer<'pqbtcResend'> = (context, accountId, ref) =>
  withVault(context, accountId, (vault) => vault.resend(ref))

export const pqbtcFeeAddress: Signer<'pqbtcFeeAddress'> = (context, accountId, network) =>
  withVault(context, accountId, (vault) => vault.feeAddress(network))

export const signPqbtcBump: Signer<'signPqbtcBump'> = (context, accountId, request) =>
  withVault(context, accountId, (vault) => vault.bump(request))

function withVault<Result>(
  context: SignerContext,
  accountId: string,
  use: (vault: PqbtcVault) => Result | Promise<Result>,
): Promise<Result> {
  return borrowSeed(context, accountId, NO_PHRASE, (seed, account) =>
    use(
      new PqbtcVault({
        seed,
        account,
        ledger: pqbtcLedger(context.store),
        keep: (name, make) => context.keep(accountId, name, make, () => {}),
        isMainnetOpen: pqBitcoin.mainnet.isEnabled,
      }),
    ),
  )
}
