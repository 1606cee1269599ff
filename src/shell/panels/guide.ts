import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  panels: { guide: { load: () => import('#app/guide/handbook/Guide.tsx').then((file) => file.Guide) } },
}
