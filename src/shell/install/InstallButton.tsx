import { BigButton } from '#app/ui/BigButton.tsx'
import { IosInstallHelp } from '#app/ui/IosInstallHelp.tsx'

import { useInstallT } from './texts.ts'
import { useInstall } from './useInstall.ts'

/** For the foot of the welcome screen. Nothing where the app is installed already, or can't be. */
export function InstallButton() {
  const t = useInstallT()
  const { way, helpOpen, press } = useInstall()
  if (!way) return null
  return (
    <>
      <BigButton variant="ghost" icon="device" onClick={press}>
        {t('install.addHome')}
      </BigButton>
      {helpOpen && <IosInstallHelp />}
    </>
  )
}
