import { hostHas } from '#config/deployment/backend.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    buycard: {
      available: () => hostHas('/stripe'),
      load: () => import('#send/ramps/card/BuyCardPanel.tsx').then((file) => file.BuyCardPanel),
    },
    cashout: {
      on: 'base',
      load: () => import('#send/ramps/cashOut/CashOutPanel.tsx').then((file) => file.CashOutPanel),
    },
  },
  forgetAccount: async ({ evmAddress }) =>
    (await import('#send/ramps/cashOut/peerHandles.ts')).forgetPeerHandles(evmAddress),
}
