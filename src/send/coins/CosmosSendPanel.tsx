import { type CosmosSendPlan, executeCosmosSend, prepareCosmosSend } from '#chains/cosmos/cosmosSend.ts'
import { cosmosChain } from '#core/chains/cosmos/cosmosChains.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'

import { preparedBy, recipientOn, summaryOf } from './coinAdapter.ts'

export function CosmosSendPanel({ chainId, ...props }: ChainSendProps & { chainId: string }) {
  const t = useSendPanelsT()
  const { name, symbol, decimals, hrp } = cosmosChain(chainId)
  const adapter: ChainSendAdapter<CosmosSendPlan> = {
    symbol,
    network: chainId,
    displayDigits: 8,
    amountDecimals: decimals,
    recipient: {
      ...recipientOn(name, (text) => text.startsWith(`${hrp}1`)),
      invalidText: t('cosmos.invalid', { symbol, hrp }),
    },
    memo: 'cosmos',
    memoOf: ({ memo }) => memo,
    maxMode: 'whole-balance',
    prepare: preparedBy(props.account, (request) => prepareCosmosSend(chainId, request)),
    summary: (plan) => summaryOf(plan, symbol),
    execute: (plan, onProgress) => executeCosmosSend(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
