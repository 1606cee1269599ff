import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { IntentsCoin } from '#swap/form/intentsCoins.ts'

import { useChainPartsT } from './texts.ts'

export function GetCoinRows({ coin: { token } }: { coin: IntentsCoin }) {
  const t = useChainPartsT()
  const { has, open } = usePanels()
  if (!has('intents')) return null
  return (
    <Rows>
      <Row
        icon="plus"
        name={t('get', token)}
        note={t('getSub')}
        go
        onClick={() => open('swap', { initialToToken: token })}
      />
      <Row icon="trade" name="NEAR Intents" note={t('intentsSub')} go onClick={() => open('intents')} />
    </Rows>
  )
}
