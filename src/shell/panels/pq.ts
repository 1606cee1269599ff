import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: {
    pqsend: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PqMonadPanel) },
    pqeth: { load: () => import('#pq/screens/PqPanel.tsx').then((file) => file.PqEthereumPanel) },
  },
}
