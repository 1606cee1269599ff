import type { ComponentProps } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'

import { usePqbtcT } from './texts.ts'

export function LongSearchWarning({ agree }: Pick<ComponentProps<typeof WarningBox>, 'agree'>) {
  const t = usePqbtcT()
  return (
    <WarningBox title={t('giant.title')} agree={agree}>
      {t('giant.lead')}
      <ul className="z-points">
        <li>{t('giant.gpu')}</li>
        <li>{t('giant.cpu')}</li>
        <li>{t('giant.phone')}</li>
        <li>{t('giant.luck')}</li>
        <li>
          <b>{t('giant.tab')}</b>
        </li>
      </ul>
    </WarningBox>
  )
}
