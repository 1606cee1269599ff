import { RadioRows } from '#app/ui/RadioRows.tsx'
import type { FeeChoice, FeeMode } from '#send/adapters/transferAdapter.ts'

import { useFeeT } from './texts.ts'

/** What signs for a passkey account: a passkey at ZELVAR's cost, or the account's own key at its own. */
export function SignerPicker({
  choice: { mode, canPaySelf },
  disabled,
  onChange,
}: {
  choice: FeeChoice
  disabled: boolean
  onChange: (mode: FeeMode) => void
}) {
  const t = useFeeT()
  return (
    <RadioRows<FeeMode>
      label={t('review.signWith')}
      rows={[
        { id: 'sponsored', name: t('review.passkey'), note: t('review.passkeySub') },
        {
          id: 'self',
          name: t('review.seed'),
          note: t(canPaySelf ? 'review.seedSub' : 'gas.tooLittle'),
          disabled: !canPaySelf,
        },
      ]}
      chosen={mode}
      onChoose={(chosen) => chosen !== mode && onChange(chosen)}
      disabled={disabled}
    />
  )
}
