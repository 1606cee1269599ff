import { lazyScreen } from '#app/ui/lazyScreen.ts'
import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  // Runs for everybody: the data of an offline payment has to be fetched while there is a network.
  services: [{ load: () => import('#mesh/runMesh.ts').then((file) => file.runMesh) }],
  slots: {
    OfflinePaymentCode: lazyScreen(() =>
      import('#mesh/screens/OfflinePaymentCode.tsx').then((file) => file.OfflinePaymentCode),
    ),
  },
  forgetAccount: async ({ evmAddress }) =>
    (await import('#mesh/offline/snapshots.ts')).forgetMeshSnapshot(evmAddress),
}
