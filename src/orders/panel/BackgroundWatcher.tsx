import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { attempt } from '#lib/attempt.ts'
import { formatClock } from '#lib/format/time.ts'

import { Chips } from './Chips.tsx'
import { useOrdersT } from './texts.ts'
import { useBackgroundWatcher } from './useBackgroundWatcher.ts'

const WINDOW_MS = { '1h': 3_600_000, '8h': 28_800_000, '24h': 86_400_000, manual: 0 }
type WindowId = keyof typeof WINDOW_MS
const WINDOWS = Object.keys(WINDOW_MS) as WindowId[]
const ANDROID_LIMIT_MS = 21_600_000

function storedWindow(): WindowId {
  const stored = attempt(() => localStorage.getItem(ordersKeys.backgroundWindow))
  return WINDOWS.find((id) => id === stored) ?? '8h'
}

/** In the Android app: lets a foreground service keep checking the rules. */
export function BackgroundWatcher({ orderCount }: { orderCount: number }) {
  const t = useOrdersT()
  const [chosen, choose] = useState(storedWindow)
  const { running, stopAtMs, isExempt, isNudging, problem, busy, turn, answerNudge } =
    useBackgroundWatcher(orderCount)
  const windowMs = WINDOW_MS[chosen]
  const until = stopAtMs ? t('bg.onUntil', { time: formatClock(stopAtMs) }) : t('bg.onManual')
  return (
    <>
      <Rows>
        <ToggleRow
          label={t('bg.title')}
          note={running ? until : busy ? '…' : t('bg.off')}
          on={running}
          disabled={busy}
          onChange={(on) => turn(on, windowMs)}
        />
      </Rows>
      <p className="z-note">{t('bg.desc')}</p>
      {!running && (
        <Chips
          label={t('bg.stopAfter')}
          choices={WINDOWS.map((id) => ({ id, text: t(`bg.win.${id}`) }))}
          chosen={chosen}
          onChoose={(id) => {
            choose(id)
            attempt(() => localStorage.setItem(ordersKeys.backgroundWindow, id))
          }}
          note={windowMs === 0 || windowMs > ANDROID_LIMIT_MS ? t('bg.android15') : undefined}
        />
      )}
      {problem && <Notice tone="bad">{problem}</Notice>}
      {running && !isExempt && !isNudging && (
        <Notice tone="wait">
          {t('bg.batteryOn')} <LinkButton onClick={() => answerNudge(true)}>{t('bg.allowBg')}</LinkButton>
        </Notice>
      )}
      {isNudging && (
        <div className="orders-line">
          <p>{t('bg.nudge')}</p>
          <Button onClick={() => answerNudge(true)}>{t('bg.allow')}</Button>
          <Button intent="plain" onClick={() => answerNudge(false)}>
            {t('bg.notNow')}
          </Button>
        </div>
      )}
    </>
  )
}
