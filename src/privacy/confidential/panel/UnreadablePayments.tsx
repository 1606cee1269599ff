/*
 * Warns about incoming payments that can't be read, names their senders and asks for a tick before
 * they are passed over. It holds no state: a tick goes to the caller through onSkipping and comes
 * back as skipping, which also brings up the button that skips at once.
 */
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { shortAddress } from '#lib/format/address.ts'
import type { LoadedBalance } from '#privacy/confidential/ConfidentialVersion.ts'

import { useConfT } from './texts.ts'

/** Payments that don't open stand in the way of later ones. Passing over them destroys them, so only a tick does it. */
export function UnreadablePayments({
  unreadable,
  skipping,
  disabled,
  onSkipping,
  onSkipNow,
}: Pick<LoadedBalance, 'unreadable'> & {
  skipping: boolean
  disabled: boolean
  onSkipping: (skipping: boolean) => void
  onSkipNow: () => void
}) {
  const t = useConfT()
  const n = unreadable.length
  // Duplicates go by the shown text: three payments from two senders give two names, and those
  // without a sender share a single unknown entry.
  const senders = [
    ...new Set(unreadable.map(({ from }) => (from ? shortAddress(from) : t('conf.unknownAddr')))),
  ]
  return (
    <div className="z-stack">
      <WarningBox
        tone="bad"
        title={n === 1 ? t('conf.unread.title.one') : t('conf.unread.title.other', { n })}
        agree={{
          text: t(n === 1 ? 'conf.unread.skip.one' : 'conf.unread.skip.other'),
          checked: skipping,
          onChange: onSkipping,
        }}
      >
        {joinSentences(t('conf.unread.from', { senders: senders.join(', ') }), t('conf.unread.order'))}
      </WarningBox>
      {skipping && (
        <ConfirmButton variant="bad" about={[n]} disabled={disabled} onClick={onSkipNow}>
          {t('conf.unread.skipNow')}
        </ConfirmButton>
      )}
    </div>
  )
}
