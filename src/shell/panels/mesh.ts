import { lazyScreen } from '#app/ui/lazyScreen.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  // For everybody: what an offline payment is made from has to be there before the network goes.
  services: [{ load: () => import('#mesh/runMesh.ts').then((file) => file.runMesh) }],
  slots: {
    OfflinePaymentCode: lazyScreen(() =>
      import('#mesh/screens/OfflinePaymentCode.tsx').then((file) => file.OfflinePaymentCode),
    ),
  },
  forgetAccount: async ({ evmAddress }) =>
    (await import('#mesh/offline/snapshots.ts')).forgetMeshSnapshot(evmAddress),
}
