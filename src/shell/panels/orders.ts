import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  services: [{ load: () => import('#orders/runOrdersLoop.ts').then((file) => file.runOrdersLoop) }],
}
