import { useCommonT } from '#app/i18n/common.ts'
import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import type { LayoutSpec } from '#app/settings/core/layouts.ts'
import { SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import type { TabContext } from '#shell/tabs.tsx'
import { hasPanel } from '#shell/wiring/rooms.ts'

import { useHomeT } from './texts.ts'

interface HomeAction {
  id: PlainPanelId
  icon: IconName
  text: string
  /** A longer label, for where there is room. */
  name?: string
}

type Place = Pick<TabContext, 'open' | 'portfolio'>

function useHomeActions(): HomeAction[] {
  const common = useCommonT()
  const t = useHomeT()
  const home = useSettingsStore((settings) => settings.settlementChain)
  const actions: HomeAction[] = [
    { id: 'buyca', icon: 'plus', text: common('act.buy') },
    {
      id: 'sell',
      icon: 'withdraw',
      text: common('act.sell'),
      name: t('sellTo', { symbol: SETTLEMENT_CHAINS[home].symbol }),
    },
    { id: 'swap', icon: 'trade', text: common('act.swap') },
    { id: 'send', icon: 'send', text: common('act.send') },
    { id: 'receive', icon: 'request', text: common('act.receive') },
    { id: 'loop', icon: 'loop', text: 'Loops' },
  ]
  return actions.filter(({ id }) => hasPanel(id))
}

/** Who has nothing yet finds the way to money under the balance, and that one is lit. */
function litAction(actions: readonly HomeAction[], portfolio: Place['portfolio']): PlainPanelId | undefined {
  return portfolio?.rows.some(({ raw }) => raw > 0n) ? actions[0]?.id : undefined
}

/** A bar at the bottom is placed by the shell. */
export function HomeActions({ variant, ...place }: Place & { variant: LayoutSpec['actions'] }) {
  if (variant === 'thumb') return null
  return variant === 'icons' ? <ActionTiles {...place} /> : <ActionButtons {...place} />
}

function ActionTiles({ open, portfolio }: Place) {
  const t = useHomeT()
  const actions = useHomeActions()
  const lit = litAction(actions, portfolio)
  return (
    <ActionStrip
      label={t('actions')}
      keys={actions.map(({ id, icon, text }) => ({
        id,
        icon,
        text,
        lit: id === lit,
        onClick: () => open(id),
      }))}
    />
  )
}

/** Trading first, in two wide buttons; everything else in a second line. */
function ActionButtons({ open, portfolio }: Place) {
  const t = useHomeT()
  const actions = useHomeActions()
  const trades = actions.filter(({ id }) => id === 'buyca' || id === 'sell')
  const others = actions.filter((action) => !trades.includes(action))
  const lit = trades.length > 0 ? trades.map(({ id }) => id) : [litAction(actions, portfolio)]
  const draw = ({ id, text, name = text }: HomeAction) => (
    <BigButton key={id} variant={lit.includes(id) ? 'primary' : 'ghost'} onClick={() => open(id)}>
      {name}
    </BigButton>
  )
  return (
    <div className="z-verbs" role="group" aria-label={t('actions')}>
      {trades.length > 0 && <div>{trades.map(draw)}</div>}
      <div>{others.map(draw)}</div>
    </div>
  )
}

/** Everything within reach of a thumb: the same verbs, over the tabs at the bottom. */
export function ThumbActionBar(place: Place) {
  return (
    <div className="z-thumb">
      <ActionTiles {...place} />
    </div>
  )
}
