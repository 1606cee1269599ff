/*
 * Sums up what publishing means before it happens: that it is permanent, who it will be tied to
 * and what it costs, with further points for files sent as picked or left out. It decides nothing
 * itself. Confirming and cancelling both go to the caller, which also has to take the sheet away,
 * since it stays open for as long as it is rendered.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { formatMon } from '#social/format/socialTexts.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { useSection } from '#social/screens/useSection.ts'

import type { PostEstimate } from './estimatePost.ts'
import { useComposeT } from './texts.ts'

/** What a person has to know before something stays for good. */
export function ConfirmPost({
  estimate,
  hasMedia,
  hasPicked = false,
  leftOut = [],
  onConfirm,
  onClose,
}: {
  estimate: PostEstimate
  hasMedia: boolean
  /** A file goes out as it was picked, with all that it says of itself. */
  hasPicked?: boolean
  /** Names of files that could not be cleaned. */
  leftOut?: readonly string[]
  onConfirm: () => void
  onClose: () => void
}) {
  const t = useComposeT()
  const common = useCommonT()
  // Taken from the section around it, so for an unfinished post this is the persona that began it.
  const isWallet = isWalletPersona(useSection().writer.persona)
  const { cost, transactions } = estimate
  // The sheet can open before the cost is known. A dash then takes the place of the amount, as a
  // zero would read as free.
  const price = cost === undefined ? '—' : formatMon(cost)
  return (
    <BottomSheet title={t('confirm.title')} label={t('confirm.aria')} onClose={onClose}>
      <ul className="z-points">
        <li>{t(hasMedia ? 'confirm.permanentMedia' : 'confirm.permanent')}</li>
        <li>{t(isWallet ? 'confirm.publicWallet' : 'confirm.publicPersona')}</li>
        <li>
          {transactions === 1
            ? t('confirm.cost', { cost: price })
            : t('confirm.costMulti', { cost: price, n: transactions })}
        </li>
        {hasPicked && <li>{t('confirm.exif')}</li>}
        {leftOut.length > 0 && <li>{t('confirm.leftOut', { names: leftOut.join(', ') })}</li>}
      </ul>
      <ConfirmButton about={[estimate.cost]} onClick={onConfirm}>
        {t('confirm.forever')}
      </ConfirmButton>
      <BigButton variant="plain" onClick={onClose}>
        {common('act.cancel')}
      </BigButton>
    </BottomSheet>
  )
}
