import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { LongTextCost } from '#messaging/sending/longTextCost.ts'

import { useMailT } from './texts.ts'

export function LongTextSheet({
  cost: { parts, costWei, gasWei },
  onSend,
  onClose,
}: {
  cost: LongTextCost
  onSend: () => void
  onClose: () => void
}) {
  const t = useMailT()
  const common = useCommonT()
  const mon = (wei: bigint) => amountText(wei, 18, 4)
  return (
    <BottomSheet title={t('msg.long.title')} onClose={onClose}>
      <p className="z-text">{t('msg.long.lead', { count: parts, cost: mon(costWei), mon: mon(gasWei) })}</p>
      <Footer>
        <BigButton disabled={costWei > gasWei} onClick={onSend}>
          {t('msg.send')}
        </BigButton>
        <BigButton variant="plain" onClick={onClose}>
          {common('act.cancel')}
        </BigButton>
      </Footer>
    </BottomSheet>
  )
}
