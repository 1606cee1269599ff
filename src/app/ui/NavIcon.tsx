import { Icon } from './Icon.tsx'

export type MainTab = 'wallet' | 'trade' | 'messages' | 'agent' | 'nfts' | 'settings'

/** The drawing of a main tab, in the colour that its bar gives it. Bubble and star fill up where you are. */
export function NavIcon({ tab, active }: { tab: MainTab; active: boolean }) {
  const filled = active && (tab === 'messages' || tab === 'agent')
  if (tab === 'agent') return <Icon name="agent" size={24} filled={filled} className="z-i--star" />
  return <Icon name={tab === 'messages' ? 'bubble' : tab} size={22} filled={filled} />
}
