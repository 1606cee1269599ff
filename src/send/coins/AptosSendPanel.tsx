import { APT } from '#chains/aptos/aptosReads.ts'
import { type AptosSendPlan, executeAptosSend, prepareAptosSend } from '#chains/aptos/aptosSend.ts'
import { isAptosRecipient } from '#core/chains/aptos/aptosAddress.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'

import { preparedBy, recipientOn, summaryOf } from './coinAdapter.ts'

/** Left of a plan's life for signing and the way to a block. */
const SENDING_MS = 15_000

export function AptosSendPanel(props: ChainSendProps) {
  const adapter: ChainSendAdapter<AptosSendPlan> = {
    symbol: APT.symbol,
    network: 'aptos',
    displayDigits: APT.decimals,
    amountDecimals: APT.decimals,
    recipient: recipientOn('Aptos', isAptosRecipient),
    maxMode: 'whole-balance',
    prepare: preparedBy(props.account, prepareAptosSend),
    summary: (plan) => summaryOf(plan, APT.symbol, 'cap'),
    goodUntilMs: ({ untilMs }) => untilMs - SENDING_MS,
    execute: (plan, onProgress) => executeAptosSend(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
