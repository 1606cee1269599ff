import {
  executeSuiSend,
  isSuiAddress,
  prepareSuiSend,
  SUI_COIN,
  type SuiCoinKind,
  type SuiSendPlan,
} from '#chains/sui/suiSend.ts'
import { isSuiNative } from '#core/chains/sui/suiCoinType.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'

import { preparedBy, recipientOn, summaryOf } from './coinAdapter.ts'

export function SuiSendPanel({
  coin = SUI_COIN,
  ...props
}: ChainSendProps & { coin?: SuiCoinKind | undefined }) {
  const t = useSendPanelsT()
  const isNative = isSuiNative(coin.coinType)
  const adapter: ChainSendAdapter<SuiSendPlan> = {
    symbol: coin.symbol,
    network: 'sui',
    token: isNative ? undefined : coin.coinType,
    displayDigits: 9,
    amountDecimals: coin.decimals,
    recipient: recipientOn('Sui', isSuiAddress),
    maxMode: 'whole-balance',
    amountNote: t(isNative ? 'sui.gasReserved' : 'sui.feeInSui'),
    prepare: preparedBy(props.account, (request) => prepareSuiSend(request, coin)),
    summary: (plan) => summaryOf(plan, SUI_COIN.symbol, 'cap'),
    execute: (plan, onProgress) => executeSuiSend(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
