import { hostHas } from '#config/deployment/backend.ts'
import { holdingOf } from '#shell/wiring/holdingOf.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    monero: {
      on: 'monero',
      width: 'two',
      load: () => import('#privacy/monero/MoneroHubPanel.tsx').then((file) => file.MoneroHubPanel),
    },
    zcash: {
      on: 'zcash',
      width: 'two',
      load: () => import('#privacy/zcash/ZcashHubPanel.tsx').then((file) => file.ZcashHubPanel),
    },
    privacy: {
      available: () => hostHas('/exolix/api/v2'),
      load: () => import('#privacy/swaps/PrivacyPanel.tsx').then((file) => file.PrivacyPanel),
    },
  },
  tools: {
    privacy_convert: ({ from, to }, rows) => {
      const row = holdingOf(rows, from)
      return {
        view: 'privacy',
        args: {
          initialOutputId: to?.trim().toLowerCase(),
          initialFrom: row && { chainId: row.chainId, address: row.token.address },
        },
      }
    },
  },
}
