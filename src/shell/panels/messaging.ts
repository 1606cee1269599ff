import { useSettingsStore } from '#app/settings/settings.ts'
import { mail } from '#config/deployment/mail.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  goesWithWallet: async () => (await import('#messaging/goesWithWallet.ts')).goesWithWallet(),
  panels: {
    mail: {
      available: () => mail.contract !== '',
      load: () => import('#messaging/screens/MailPanel.tsx').then((file) => file.MailPanel),
    },
  },
  services: [
    {
      // Also for what comes to another account than the open one.
      needed: async () => Object.keys(useSettingsStore.getState().mail.onboarded).length > 0,
      load: () => import('#messaging/runMailLoop.ts').then((file) => file.runMailLoop),
    },
  ],
  forgetAccount: async ({ id }) =>
    (await import('#messaging/identity/mailSettings.ts')).forgetMailIdentities(id),
}
