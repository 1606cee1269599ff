import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'

import { useMailT } from './texts.ts'

/** Before the keys of somebody who was verified in person are replaced. */
export function NewKeysSheet({
  name,
  onUse,
  onClose,
}: {
  name: string
  onUse: () => void
  onClose: () => void
}) {
  const t = useMailT()
  const common = useCommonT()
  return (
    <BottomSheet title={t('msg.keys.title', { name })} onClose={onClose}>
      <p className="z-text">{t('msg.keys.lead', { name })}</p>
      <Footer>
        <BigButton variant="bad" onClick={onUse}>
          {t('msg.keys.use')}
        </BigButton>
        <BigButton variant="plain" onClick={onClose}>
          {common('act.cancel')}
        </BigButton>
      </Footer>
    </BottomSheet>
  )
}
