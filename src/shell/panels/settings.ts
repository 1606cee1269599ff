import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    settings: { load: () => import('#settings/SettingsPanel.tsx').then((file) => file.SettingsPanel) },
  },
}
