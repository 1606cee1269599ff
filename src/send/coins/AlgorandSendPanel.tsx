import { ALGO } from '#chains/algorand/algorandAccount.ts'
import {
  type AlgorandAssetChoice,
  type AlgorandSendPlan,
  executeAlgorandSend,
  prepareAlgorandSend,
} from '#chains/algorand/algorandSend.ts'
import { isValidAlgorandAddress } from '#core/chains/algorand/algorandAddress.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'

import { preparedBy, recipientOn, summaryOf } from './coinAdapter.ts'

export function AlgorandSendPanel({
  assetId = 0n,
  decimals = ALGO.decimals,
  symbol = ALGO.symbol,
  accountType,
  ...props
}: ChainSendProps & Partial<AlgorandAssetChoice & typeof ALGO>) {
  const t = useSendPanelsT()
  const adapter: ChainSendAdapter<AlgorandSendPlan> = {
    symbol,
    network: 'algorand',
    ...(accountType === 'classic' && { payer: props.account.algorandClassicAddress }),
    token: assetId === 0n ? undefined : String(assetId),
    displayDigits: Math.min(decimals, 6),
    amountDecimals: decimals,
    recipient: {
      ...recipientOn('Algorand', isValidAlgorandAddress, 58),
      rememberAs: (text) => text.toUpperCase(),
    },
    maxMode: 'whole-balance',
    amountNote: t(assetId === 0n ? 'algorand.noteAlgo' : 'algorand.noteAsa'),
    prepare: preparedBy(props.account, (request) => prepareAlgorandSend({ assetId, accountType }, request)),
    summary: (plan) => summaryOf(plan, ALGO.symbol),
    execute: (plan, onProgress) => executeAlgorandSend(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
