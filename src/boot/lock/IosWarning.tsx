import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { IosExposure } from '#app/session/platform/iosExposure.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Pane } from '#app/ui/Pane.tsx'

import { useLockT } from './texts.ts'

/** Stands before the password on an iPhone or iPad whose system lets pages read what apps keep. */
export function IosWarning({
  exposure: { label, kit },
  onContinue,
}: {
  exposure: Extract<IosExposure, { exposed: true }>
  onContinue: () => void
}) {
  const t = useLockT()
  return (
    <>
      <div role="alert">
        <Pane>
          <h2 className="z-head z-bad">{t('ios.title')}</h2>
          <p>{t(kit === 'darksword' ? 'ios.darksword' : 'ios.other', { label })}</p>
          <p>{renderRichText(t('ios.update'), { b: (words) => <b>{words}</b> })}</p>
          <p className="z-note">{t('ios.explain')}</p>
        </Pane>
      </div>
      <Footer>
        <BigButton variant="ghost" onClick={onContinue}>
          {t('ios.continue')}
        </BigButton>
      </Footer>
    </>
  )
}
