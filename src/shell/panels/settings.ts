import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    settings: {
      width: 'wide',
      load: () => import('#settings/SettingsPanel.tsx').then((file) => file.SettingsPanel),
    },
  },
  services: [
    {
      when: ({ rpcOverrides }) => Object.keys(rpcOverrides).length > 0,
      load: () => import('#settings/networks/checkOwnNodes.ts').then((file) => file.checkOwnNodes),
    },
  ],
}
