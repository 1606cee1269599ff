/*
 * Asks whether the user will pay for the storage themselves, giving the reason and the address to
 * pay from. Both answers go to the controller, and nothing here closes the question: it is drawn
 * from the session's state.
 */
import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { shortId } from '#passwords/screens/parts/names.ts'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { useCopy } from '#passwords/screens/parts/useCopy.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import type { KovraState } from '#passwords/session/KovraState.ts'
import { saidText } from '#passwords/session/said.ts'

/** A hundredth of a MON, in wei. */
const CENT = 10n ** 16n

export function SelfPayDialog({ reason, address, fee }: NonNullable<KovraState['selfPay']>) {
  const { controller } = useKovra()
  const t = useKovraT()
  const copy = useCopy()
  // Without a fee the text names only the address. A fee is rounded to whole hundredths, always
  // upwards: 0.0234 MON divides to 2, plus 1 is 3, and 0.03 is shown. An exact 0.02 also becomes
  // 0.03, and 0 becomes 0.01, so the shown amount is above the fee in each case.
  return (
    <Question
      title={t('selfPay.title')}
      text={t('selfPay.why', { reason: saidText(reason) })}
      no={t('selfPay.no')}
      onNo={() => controller.answerSelfPay(false)}
      yes={<BigButton onClick={() => controller.answerSelfPay(true)}>{t('selfPay.yes')}</BigButton>}
    >
      <p className="z-text">
        {fee === null
          ? t('selfPay.how', { address: shortId(address) })
          : t('selfPay.dear', { address: shortId(address), fee: amountText((fee / CENT + 1n) * CENT, 18) })}
      </p>
      <Rows>
        <CopyRow
          label={t('storageAddress')}
          copyLabel={t('storageAddress.copy')}
          value={address}
          code
          copy={copy.plain}
        />
      </Rows>
    </Question>
  )
}
