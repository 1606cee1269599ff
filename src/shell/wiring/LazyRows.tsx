import { useShallow } from 'zustand/shallow'

import { useSettingsStore } from '#app/settings/settings.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'

import { ROOMS } from './rooms.ts'
import type { AccountProps, CardPlace, CardRow, LazyRow } from './RoomWiring.ts'

const OVERLAYS = drawable(ROOMS.flatMap((room) => room.overlays ?? []))

export const HomeCards = homeCardsOf(ROOMS.flatMap((room) => room.cards ?? []))

/** Each loads, and fails, by itself. */
export function homeCardsOf(rows: readonly CardRow[]) {
  const cards = drawable(rows)
  return function Cards({
    place,
    hidden = false,
    ...props
  }: AccountProps & { place: CardPlace; hidden?: boolean }) {
    return useWanted(cards)
      .filter(({ places }) => places.includes(place))
      .map(({ key, label, Screen }) => (
        <PanelErrorBoundary key={`${key} ${props.account.id}`} label={label} inline>
          <Screen {...props} hidden={hidden} />
        </PanelErrorBoundary>
      ))
  }
}

export function Overlays(props: AccountProps) {
  return useWanted(OVERLAYS).map(({ key, Screen }) => (
    <PanelErrorBoundary key={key} inline>
      <Screen {...props} />
    </PanelErrorBoundary>
  ))
}

function drawable<Props extends object, Row>(rows: readonly (Row & LazyRow<Props>)[]) {
  return rows.map((row, key) => ({ ...row, key, Screen: lazyScreen(row.load) }))
}

function useWanted<Row extends Pick<LazyRow<never>, 'when'>>(rows: readonly Row[]): Row[] {
  return useSettingsStore(useShallow((settings) => rows.filter(({ when }) => when?.(settings) ?? true)))
}
