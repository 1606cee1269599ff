import { Notice } from '#app/ui/Notice.tsx'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { DeliveryChoice } from '#intents/screens/DeliveryChoice.tsx'

import { useNearIntentsT } from './texts.ts'
import type { IntentsPanelState } from './useIntentsPanel.ts'

export function DeliveryFields({
  panel: { fields, form, refusal, change },
  destination,
}: {
  panel: IntentsPanelState
  destination: IntentToken
}) {
  const t = useNearIntentsT()
  const { chainName: chain, kind, contract, symbol } = destination
  return (
    <DeliveryChoice
      fields={fields}
      form={form}
      onChange={change}
      title={t('ni.deliverTo', { chain })}
      addressLabel={t('ni.addressPlaceholder', { chain })}
      badAddress={t('ni.invalidAddress', { chain })}
      refusal={refusal?.text}
      noReceiver={t('ni.noAccountForChain', { chain })}
    >
      {form.isOneWay && <Notice tone="bad">{t('ni.oneWay', { symbol, chain })}</Notice>}
      {kind === 'near' && contract !== null && <p className="z-note">{t('ni.nearNeedsNear')}</p>}
      {kind === 'zcash' && <p className="z-note">{t('ni.zcashTransparent')}</p>}
    </DeliveryChoice>
  )
}
