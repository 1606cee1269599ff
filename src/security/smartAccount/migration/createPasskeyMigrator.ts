import { isAddress } from 'viem'

import type { SponsorAnswer } from '#chains/sponsor/sponsorPost.ts'
import type { SignedAuthorization } from '#keyring/core/signRequests.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { passkeyVersionOfCode } from '#security/smartAccount/passkeyDelegation.ts'
import { smartAccountT as t } from '#security/smartAccount/texts.ts'

export type MigrationOutcome = 'disabled' | 'not-v1' | 'done-this-session' | 'busy' | 'upgraded' | 'failed'

type Account = Pick<WalletAccount, 'id' | 'evmAddress'>

export interface MigrationServices {
  migrationEnabled: () => Promise<boolean>
  readCode: (address: Hex) => Promise<string | undefined>
  nonces: (address: Hex) => Promise<{ latest: number; pending: number }>
  /** While `work` runs, no tab chooses a nonce of the account. */
  holdNonce: <Result>(address: Hex, work: () => Promise<Result>) => Promise<Result>
  /** For version 2 on Monad. */
  signAuthorization: (accountId: string, nonce: number) => Promise<SignedAuthorization>
  postDelegate: (
    address: Hex,
    authorization: SignedAuthorization,
  ) => Promise<Pick<SponsorAnswer, 'ok' | 'failure'>>
  userBusy: () => boolean
  notify: (text: string) => void
  log: (text: string, detail?: unknown) => void
}

export type MigrateAll = (accounts: readonly Account[]) => Promise<MigrationOutcome[]>

/** Moves accounts from version 1 to version 2 in the background, each at most once in the migrator's life. */
export function createPasskeyMigrator(services: MigrationServices): MigrateAll {
  const { readCode, nonces, userBusy, log } = services
  const done = new Set<string>()
  let enabled: Promise<boolean> | undefined

  const migrateAccount = async ({ id, evmAddress }: Account): Promise<MigrationOutcome> => {
    const address = evmAddress.toLowerCase()
    if (!isAddress(address)) return 'not-v1'
    if (done.has(address)) return 'done-this-session'
    const outcome = await tryAccount(id, address).catch((error: unknown) => {
      log(`passkey migration: could not read ${address}`, error)
      return 'busy' as const
    })
    if (outcome !== 'busy') done.add(address)
    return outcome
  }

  const tryAccount = async (accountId: string, address: Hex): Promise<MigrationOutcome> => {
    if (passkeyVersionOfCode(await readCode(address)) !== 1) return 'not-v1'
    const { latest, pending } = await nonces(address)
    if (pending !== latest || userBusy()) return 'busy'
    return upgrade(accountId, address, latest).catch((error: unknown) => {
      log(`passkey migration: failed for ${address}`, error)
      return 'failed' as const
    })
  }

  const upgrade = async (accountId: string, address: Hex, nonce: number): Promise<MigrationOutcome> => {
    const authorization = await services.signAuthorization(accountId, nonce)
    // The authorisation would take the nonce from a transaction that is sent meanwhile.
    const answer = await services.holdNonce(address, async () => {
      const { latest, pending } = await nonces(address)
      return latest === nonce && pending === nonce ? services.postDelegate(address, authorization) : undefined
    })
    if (!answer) return 'busy'
    const { ok, failure } = answer
    if (ok && passkeyVersionOfCode(await readCode(address)) === 2) return 'upgraded'
    if (ok) log(`passkey migration: ${address} is still not on version 2 after delegation`)
    else log(`passkey migration: sponsor refused ${address}`, failure?.message ?? 'unknown')
    return 'failed'
  }

  return async (accounts) => {
    if (!(await (enabled ??= services.migrationEnabled().catch(() => false))))
      return accounts.map(() => 'disabled')
    const outcomes: MigrationOutcome[] = []
    for (const account of accounts) outcomes.push(await migrateAccount(account))
    if (outcomes.includes('upgraded')) services.notify(t('upgraded'))
    return outcomes
  }
}
