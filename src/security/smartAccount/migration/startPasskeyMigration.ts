import { useWalletStore } from '#app/session/useWalletStore.ts'

import { scheduleMigration } from './scheduleMigration.ts'

/** The shell's service. Only the timer loads with the home screen. */
export const startPasskeyMigration = (): (() => void) =>
  scheduleMigration(useWalletStore, async (isStopped) =>
    (await import('./monadMigrator.ts')).monadMigrator(isStopped),
  )
