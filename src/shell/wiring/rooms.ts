import type { PanelId } from '#app/navigation/PanelId.ts'
import type { Slots } from '#app/navigation/useSlot.ts'

import type { RoomWiring } from './RoomWiring.ts'

export const ROOMS: readonly RoomWiring[] = Object.values(
  import.meta.glob<RoomWiring>('../panels/*.ts', { eager: true, import: 'wiring' }),
)

export const PANELS: NonNullable<RoomWiring['panels']> = Object.assign(
  {},
  ...ROOMS.map((room) => room.panels),
)
export const SLOTS: Partial<Slots> = Object.assign({}, ...ROOMS.map((room) => room.slots))

export function canOpen(id: PanelId): boolean {
  const row = Object.hasOwn(PANELS, id) ? PANELS[id] : undefined
  return row !== undefined && (row.available?.() ?? true)
}

export const hasPanel = (id: PanelId): boolean => canOpen(id) && (PANELS[id]?.offered?.() ?? true)
