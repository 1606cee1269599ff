import { useTabLight } from '#app/ui/useTabLight.ts'

import { type BarProps, TabButton } from './TabButton.tsx'
import { useNavT } from './texts.ts'
import { useNavHeight } from '#app/ui/useNavHeight.ts'

export function PillBar({ tabs, ...bar }: BarProps) {
  const t = useNavT()
  const pill = useTabLight(bar.active)
  useNavHeight(pill)
  return (
    <div className="z-foot z-bottom">
      <nav ref={pill} className="z-pill z-pill--slides" aria-label={t('nav.main')}>
        <i aria-hidden="true" />
        {tabs.map((tab) => (
          <TabButton key={tab} tab={tab} {...bar} />
        ))}
      </nav>
    </div>
  )
}
