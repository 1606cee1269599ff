import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { securityKeys } from '#config/storageKeys/security.ts'
import { kvStore } from '#lib/kvStore.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  goesWithWallet: async (accounts) =>
    (await import('#security/secrets/goesWithWallet.ts')).goesWithWallet(accounts),
  slots: {
    WhatElseGoes: lazyScreen(() =>
      import('#shell/leaving/WhatElseGoes.tsx').then((file) => file.WhatElseGoes),
    ),
  },
  cards: [
    {
      label: 'Backup',
      places: ['notices', 'simpleNotices'],
      load: () => import('#security/passkeys/StaleBackup.tsx').then((file) => file.StaleBackup),
    },
  ],
  services: [
    {
      needed: async () => Boolean(await kvStore.get(securityKeys.announcedCopy)),
      load: async () => {
        const { tellOfCutCopy } = await import('#security/passkeys/passkeyBackups.ts')
        return () => {
          tellOfCutCopy().catch(() => undefined)
          return () => undefined
        }
      },
    },
    {
      load: () =>
        import('#security/smartAccount/migration/startPasskeyMigration.ts').then(
          (file) => file.startPasskeyMigration,
        ),
    },
  ],
}
