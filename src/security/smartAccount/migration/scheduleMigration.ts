import type { StoreApi } from 'zustand'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withLock } from '#lib/withLock.ts'

import type { MigrateAll } from './createPasskeyMigrator.ts'

const FIRST_PASS_MS = 8000
const RETRY_MS = 60_000
const MOST_PASSES = 5

interface Wallet {
  readonly status: string
  readonly accounts: readonly Pick<WalletAccount, 'id' | 'evmAddress'>[]
}

/** Runs migration passes while the wallet is open: soon after the start or a new account, again while one was busy. */
export function scheduleMigration(
  wallet: Pick<StoreApi<Wallet>, 'getState' | 'subscribe'>,
  loadMigrator: (isStopped: () => boolean) => Promise<MigrateAll>,
): () => void {
  let migrateAll: MigrateAll | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let passes = 0
  let isStopped = false

  const schedule = (afterMs: number) => {
    clearTimeout(timer)
    // One pass at a time, in whichever tab.
    if (!isStopped)
      timer = setTimeout(() => void withLock('zelvar-passkey-migration', runMigrationPass), afterMs)
  }
  const runMigrationPass = async () => {
    const { status, accounts } = wallet.getState()
    if (isStopped || status !== 'unlocked') return
    passes += 1
    try {
      migrateAll ??= await loadMigrator(() => isStopped)
      const outcomes = await migrateAll(accounts.filter(({ evmAddress }) => evmAddress))
      if (outcomes.includes('busy') && passes < MOST_PASSES) schedule(RETRY_MS)
    } catch (error) {
      console.warn('passkey migration pass failed', error)
    }
  }

  schedule(FIRST_PASS_MS)
  const unsubscribe = wallet.subscribe((now, before) => {
    if (now.accounts.length !== before.accounts.length) schedule(FIRST_PASS_MS)
  })
  return () => {
    isStopped = true
    clearTimeout(timer)
    unsubscribe()
  }
}
