import { useState } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import type { WatchPrefill } from '#orders/panelArgs.ts'
import { useWatchT } from '#orders/watches/texts.ts'
import { type RadarKind, radarWatch } from '#orders/watches/watchRequests.ts'

import { ArmButton } from './ArmButton.tsx'
import { useArming } from './useArming.ts'
import { useFields } from './useFields.ts'
import { useVenue } from './useVenue.ts'

export function RadarTab({ initial }: { initial: WatchPrefill }) {
  const t = useWatchT()
  const arming = useArming()
  const { venue, setVenue, symbol, buy } = useVenue(initial)
  const [kind, setKind] = useState<RadarKind>(
    initial.kind?.toLowerCase() === 'graduating' ? 'graduating' : 'momentum',
  )
  const { texts, field } = useFields({ jump: '30', minMcap: '15000', minMon: '5', progress: '80' })
  const [isSolana, isMomentum] = [venue === 'solana', kind === 'momentum']
  return (
    <>
      <p className="z-note">{t('limit.radar.intro')}</p>
      <Segments
        label={t('limit.network')}
        choices={[
          { id: 'monad', text: 'nad.fun · Monad' },
          { id: 'solana', text: 'pump.fun · Solana' },
        ]}
        chosen={venue}
        onChoose={setVenue}
      />
      <Choices
        label={t('limit.tab.radar')}
        choices={(['momentum', 'graduating'] as const).map((id) => ({ id, text: t(`limit.radar.${id}`) }))}
        chosen={kind}
        onChoose={setKind}
      />
      {isSolana && isMomentum && (
        <NumberField label={t('limit.radar.jumpLabel')} unit="%" {...field('jump')} />
      )}
      {isSolana && <NumberField label={t('limit.radar.minMcap')} unit="USD" {...field('minMcap')} />}
      {!isSolana && isMomentum && (
        <NumberField label={t('limit.radar.monMomentum')} unit="MON" {...field('minMon')} />
      )}
      {!isSolana && !isMomentum && (
        <NumberField label={t('limit.radar.monProgress')} unit="%" {...field('progress')} />
      )}
      <NumberField label={t('limit.radar.buy', { symbol })} unit={symbol} {...buy} />
      <ArmButton
        arming={arming}
        text={t('limit.radar.subscribe')}
        enabling={t('limit.radar.enableSubscribe')}
        onClick={() => arming.arm(() => radarWatch(venue, kind, { ...texts, buy: buy.value }))}
      />
      <p className="z-note">{t(`limit.radar.note.${venue}`)}</p>
    </>
  )
}
