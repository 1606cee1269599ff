import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import type { Trouble } from '#app/ui/flow/flow.ts'
import { GetFeeCoin } from '#app/ui/flow/Reason.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { OutcomeView } from '#app/ui/OutcomeView.tsx'

import { useIntentsScreenT } from './texts.ts'

export function NothingSent({ why, feeOn, onBack }: Trouble & { onBack: () => void }) {
  const t = useIntentsScreenT()
  const common = useCommonT()
  return (
    <>
      <OutcomeView phase="new" title={t('nothingSent')} text={why} />
      <Footer>
        <GetFeeCoin big need={feeOn} />
        <BigButton variant={feeOn ? 'ghost' : 'primary'} onClick={onBack}>
          {common('act.back')}
        </BigButton>
      </Footer>
    </>
  )
}
