import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    pqsend: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PQAccountPanel) },
    pqeth: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PQEthereumPanel) },
  },
}
