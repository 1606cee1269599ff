import type { ComponentProps } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { AssetRisk } from '#chains/algorand/algorandAssets.ts'

import { useAlgorandT } from './texts.ts'

const TONES = { ok: 'info', warn: 'wait', danger: 'bad' } as const

export function RiskBox({
  risk,
  agree,
}: Pick<ComponentProps<typeof WarningBox>, 'agree'> & { risk: AssetRisk }) {
  const t = useAlgorandT()
  return (
    <WarningBox tone={TONES[risk.level]} title={t('risk.title')} agree={agree}>
      {risk.reasons.length === 0 && <p>{t('risk.none')}</p>}
      {risk.reasons.map((reason) => (
        <p key={reason}>{t(`risk.${reason}`)}</p>
      ))}
    </WarningBox>
  )
}
