import { renderRichText } from '#app/i18n/renderRichText.tsx'

import { Icon } from './Icon.tsx'
import { useUiT } from './texts.ts'

/** How the app gets onto the home screen where no button can do it: Safari on iOS. */
export function IosInstallHelp() {
  const t = useUiT()
  return (
    <p className="z-note z-center">
      {renderRichText(t('install.iosHelp'), {
        icon: () => <Icon name="share" className="z-i--in" />,
        b: (words) => <b>{words}</b>,
      })}
    </p>
  )
}
