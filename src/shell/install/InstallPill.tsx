import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { IosInstallHelp } from '#app/ui/IosInstallHelp.tsx'

import { useInstallT } from './texts.ts'
import { useInstall } from './useInstall.ts'

/** For the head of the main view. Nothing where the app is installed already, or can't be. */
export function InstallPill() {
  const t = useInstallT()
  const { way, helpOpen, press } = useInstall()
  if (!way) return null
  return (
    <>
      <button className="z-chip" type="button" onClick={press}>
        <Icon name="device" small />
        {t('install.pill')}
      </button>
      {helpOpen && (
        <BottomSheet title={t('install.helpTitle')} onClose={press}>
          <IosInstallHelp />
          <Footer>
            <BigButton onClick={press}>{t('install.gotIt')}</BigButton>
          </Footer>
        </BottomSheet>
      )}
    </>
  )
}
