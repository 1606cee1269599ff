import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import type { FeeChoice, FeeMode } from '#send/adapters/transferAdapter.ts'

import { useFeeT } from './texts.ts'

/** Who pays the network fee: ZELVAR, or the account in MON. */
export function FeeModePicker({
  choice: { mode, firstTime, canPaySelf },
  disabled,
  onChange,
}: {
  choice: FeeChoice
  disabled: boolean
  onChange: (mode: FeeMode) => void
}) {
  const t = useFeeT()
  const summary = mode === 'self' ? 'self' : firstTime ? 'first' : 'sponsored'
  return (
    <div className="z-group">
      <RadioRows<FeeMode>
        label={t('gas.who')}
        rows={[
          {
            id: 'sponsored',
            name: t('gas.gasless'),
            note: t('gas.weCover'),
            value: mode === 'sponsored' && (
              <Tag tone="good">{t(firstTime ? 'gas.freeSetup' : 'gas.free')}</Tag>
            ),
          },
          {
            id: 'self',
            name: t('gas.payMon'),
            note: t(canPaySelf ? 'gas.fromBalance' : 'gas.tooLittle'),
            disabled: !canPaySelf,
          },
        ]}
        chosen={mode}
        onChoose={(chosen) => chosen !== mode && onChange(chosen)}
        disabled={disabled}
      />
      <p className="z-note">
        {t(`gasless.summary.${summary}`)} {mode === 'sponsored' && t('gas.sponsoredNote')}
      </p>
    </div>
  )
}
