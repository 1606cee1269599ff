import { executeQuantusSend, prepareQuantusSend, type QuantusSendPlan } from '#chains/quantus/quantusSend.ts'
import { isValidQuantusAddress } from '#core/chains/quantus/quantusAddress.ts'
import { QUANTUS_DECIMALS } from '#core/chains/quantus/quantusUnits.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'

import { preparedBy, recipientOn, summaryOf } from './coinAdapter.ts'

export function QuantusSendPanel(props: ChainSendProps) {
  const t = useSendPanelsT()
  const adapter: ChainSendAdapter<QuantusSendPlan> = {
    symbol: 'QTC',
    network: 'quantus',
    displayDigits: 6,
    amountDecimals: QUANTUS_DECIMALS,
    recipient: recipientOn('Quantus', isValidQuantusAddress, 40),
    maxMode: 'whole-balance',
    amountNote: t('quantus.note'),
    prepare: preparedBy(props.account, prepareQuantusSend),
    summary: (plan) => summaryOf(plan, 'QTC', 'cap'),
    execute: (plan, onProgress) => executeQuantusSend(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
