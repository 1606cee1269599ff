import { isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { mail } from '#config/deployment/mail.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

/** Vaults lie in the mail contract's buckets. */
const available = () => mail.contract !== ''

export const wiring: RoomWiring = {
  goesWithWallet: async () => (await import('#passwords/goesWithWallet.ts')).goesWithWallet(),
  panels: {
    passwords: {
      width: 'wide',
      available,
      load: () => import('#passwords/wallet/PasswordsPanel.tsx').then((file) => file.PasswordsPanel),
    },
  },
  services: [
    {
      when: () => available() && isAndroidApp(),
      load: () => import('#passwords/wallet/openOnAutofillSave.ts').then((file) => file.openOnAutofillSave),
    },
  ],
}
