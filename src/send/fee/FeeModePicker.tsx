import { joinSentences } from '#app/i18n/joinSentences.ts'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import type { FeeChoice, FeeMode } from '#send/adapters/transferAdapter.ts'

import { useFeeT } from './texts.ts'

const PAYER = {
  label: 'gas.who',
  sponsored: ['gas.gasless', 'gas.weCover'],
  self: ['gas.payMon', 'gas.fromBalance'],
} as const
const SIGNER = {
  label: 'review.signWith',
  sponsored: ['review.passkey', 'review.passkeySub'],
  self: ['review.seed', 'review.seedSub'],
} as const

/** A passkey account is asked what signs, which decides who pays. */
export function FeeModePicker({
  choice: { mode, firstTime, canPaySelf, passkey },
  disabled,
  onChange,
}: {
  choice: FeeChoice
  disabled: boolean
  onChange: (mode: FeeMode) => void
}) {
  const t = useFeeT()
  const { label, sponsored, self } = passkey ? SIGNER : PAYER
  const summary = mode === 'self' ? 'self' : firstTime ? 'first' : 'sponsored'
  return (
    <div className="z-group">
      <RadioRows<FeeMode>
        label={t(label)}
        rows={[
          {
            id: 'sponsored',
            name: t(sponsored[0]),
            note: t(sponsored[1]),
            value: !passkey && mode === 'sponsored' && (
              <Tag tone="good">{t(firstTime ? 'gas.freeSetup' : 'gas.free')}</Tag>
            ),
          },
          {
            id: 'self',
            name: t(self[0]),
            note: t(canPaySelf ? self[1] : 'gas.tooLittle'),
            disabled: !canPaySelf,
          },
        ]}
        chosen={mode}
        onChoose={(chosen) => chosen !== mode && onChange(chosen)}
        disabled={disabled}
      />
      {!passkey && (
        <p className="z-note">
          {joinSentences(t(`gasless.summary.${summary}`), mode === 'sponsored' && t('gas.sponsoredNote'))}
        </p>
      )}
    </div>
  )
}
