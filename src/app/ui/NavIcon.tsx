import { Icon } from './Icon.tsx'

export type MainTab = 'wallet' | 'trade' | 'messages' | 'agent' | 'nfts' | 'settings'

/** The drawing of a main tab, in the colour that its bar gives it. Bubble and star fill up where you are. */
export function NavIcon({ tab, active }: { tab: MainTab; active: boolean }) {
  const filled = active && (tab === 'messages' || tab === 'agent')
  return <Icon name={tab === 'messages' ? 'bubble' : tab} size={tab === 'agent' ? 24 : 22} filled={filled} />
}
