import { useRef } from 'react'

import type { LayoutSpec } from '#app/settings/core/layouts.ts'

import { PillBar } from './PillBar.tsx'
import { type BarProps, TabButton } from './TabButton.tsx'
import { useNavT } from './texts.ts'
import { useNavHeight } from '#app/ui/useNavHeight.ts'

/** The bar that stands over the page. Tabs on top are part of the page itself. */
export function NavBar({ variant, ...bar }: BarProps & { variant: LayoutSpec['nav'] }) {
  if (variant === 'top') return null
  if (variant === 'dock') return <DockBar {...bar} />
  if (variant === 'rail') return <RailBar {...bar} />
  return <PillBar {...bar} />
}

function DockBar(bar: BarProps) {
  const dock = useRef<HTMLElement>(null)
  useNavHeight(dock)
  return <Bar {...bar} look="z-dock z-bottom" place={dock} />
}

function RailBar(bar: BarProps) {
  return <Bar {...bar} look="z-rail" titled />
}

/** On a large screen the tabs stand beside what they show. */
export function SideTabs(bar: BarProps) {
  return <Bar {...bar} look="z-side z-pane" side />
}

/** Keeps its room while a panel covers the page. */
export function TopNav(bar: BarProps) {
  return <Bar {...bar} look="z-top-tabs z-pane" />
}

function Bar({
  tabs,
  look,
  place,
  ...tab
}: BarProps & { look: string; side?: boolean; titled?: boolean; place?: React.Ref<HTMLElement> }) {
  const t = useNavT()
  return (
    <nav ref={place} className={look} aria-label={t('nav.main')}>
      {tabs.map((one) => (
        <TabButton key={one} tab={one} {...tab} />
      ))}
    </nav>
  )
}
