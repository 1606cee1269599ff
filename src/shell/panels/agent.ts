import type { RoomWiring } from '#shell/wiring/RoomWiring.ts'

export const wiring: RoomWiring = {
  tabs: { agent: { load: () => import('#agent/AgentTab.tsx').then((file) => file.AgentTab) } },
}
