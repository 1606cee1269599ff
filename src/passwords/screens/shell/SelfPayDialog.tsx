import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { shortId } from '#passwords/screens/parts/names.ts'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { useCopy } from '#passwords/screens/parts/useCopy.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

export function SelfPayDialog({ reason, address }: { reason: string; address: string }) {
  const { controller } = useKovra()
  const t = useKovraT()
  const copy = useCopy()
  return (
    <Question
      title={t('selfPay.title')}
      text={t('selfPay.why', { reason: localizeKovraText(reason) })}
      no={t('selfPay.no')}
      onNo={() => controller.answerSelfPay(false)}
      yes={<BigButton onClick={() => controller.answerSelfPay(true)}>{t('selfPay.yes')}</BigButton>}
    >
      <p className="z-text">{t('selfPay.how', { address: shortId(address) })}</p>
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
