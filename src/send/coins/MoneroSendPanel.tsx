import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { Section } from '#app/ui/Section.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { MONERO_DECIMALS } from '#chains/monero/getMoneroBalance.ts'
import {
  executeMoneroSend,
  MONERO_PRIORITIES,
  MONERO_USUAL_FEES,
  type MoneroPriority,
  type MoneroSendPlan,
  prepareMoneroSend,
} from '#chains/monero/moneroSend.ts'
import { isValidMoneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { MoneroSendResult } from '#keyring/core/signRequests.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'

import { recipientOn } from './coinAdapter.ts'
import { useMoneroSendT } from './moneroTexts.ts'

export function MoneroSendPanel(props: ChainSendProps) {
  const t = useMoneroSendT()
  const { account, max, maxRaw = uiToBaseUnits(max, MONERO_DECIMALS) } = props
  const lws = useSettingsStore((settings) => settings.moneroLws)
  const monerod = useSettingsStore((settings) => settings.moneroNode) || undefined
  const [priority, setPriority] = useState<MoneroPriority>(2)
  /** The fee is known from here on. */
  const [sent, setSent] = useState<MoneroSendResult>()
  const [dearer, setDearer] = useState<{ priority: MoneroPriority; fee: number }>()
  const servers = { lws, monerod }
  const usualFee = MONERO_USUAL_FEES[priority]

  const adapter: ChainSendAdapter<MoneroSendPlan> = {
    symbol: 'XMR',
    network: 'monero',
    displayDigits: 8,
    amountDecimals: MONERO_DECIMALS,
    recipient: recipientOn('Monero', isValidMoneroAddress, 10),
    maxMode: 'whole-balance',
    options: (
      <Section title={t('xmr.feePriority')}>
        <Segments
          label={t('xmr.feePriority')}
          choices={MONERO_PRIORITIES.map((id) => ({ id, text: t(`xmr.priority.${id}`) }))}
          chosen={priority}
          onChoose={setPriority}
        />
        <p className="z-note">{t('xmr.usualFee', { fee: numToPlain(usualFee) })}</p>
      </Section>
    ),
    prepare: async (to, amountText, sendMax) => {
      setSent(undefined)
      // The next try takes other coins for cover, and may cost a little more.
      const knownFee = dearer?.priority === priority ? dearer.fee * 1.05 : undefined
      const request = { account, keyring, to, amountText, sendMax, knownFee }
      return prepareMoneroSend({ ...request, spendableRaw: maxRaw, priority, servers })
    },
    summary: ({ amountUi, toAddress, order, feeUi }) => ({
      amountUi: sent ? Number(sent.totalSentXmr) - Number(sent.feeXmr) : amountUi,
      symbol: 'XMR',
      to: toAddress,
      feeUi: sent ? Number(sent.feeXmr) : feeUi,
      feeSymbol: 'XMR',
      feeLabel: t('xmr.fee'),
      notes: <p className="z-note">{t(order.sweep ? 'xmr.feeNote.sweep' : 'xmr.feeNote.amount')}</p>,
    }),
    execute: (plan, onProgress) =>
      executeMoneroSend(plan, {
        onProgress,
        onSigned: (built) => {
          const fee = Number(built.feeXmr)
          if (fee > plan.feeUi) setDearer({ priority, fee })
          else setSent(built)
        },
      }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
