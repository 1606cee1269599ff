// For the panel and the public page. A receipt may come from a stranger: whatever isn't text in it is left out.

import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { formatUnixTime } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'

import type { AgentReceipt } from './core/receipt.ts'

const { t } = defineDictionary({
  en: {
    'receipts.rules.capNone': 'No limit per trade',
    'receipts.rules.cap': 'At most {amount} per trade',
    'receipts.rules.privacyOn': 'private exchange allowed',
    'receipts.rules.privacyOff': 'no private exchange',
  },
  zh: {
    'receipts.rules.capNone': '每笔交易不设限额',
    'receipts.rules.cap': '每笔交易最多 {amount}',
    'receipts.rules.privacyOn': '允许私密兑换',
    'receipts.rules.privacyOff': '不允许私密兑换',
  },
  ja: {
    'receipts.rules.capNone': '取引1件の上限なし',
    'receipts.rules.cap': '取引1件につき{amount}まで',
    'receipts.rules.privacyOn': '非公開の交換は可',
    'receipts.rules.privacyOff': '非公開の交換は不可',
  },
  ko: {
    'receipts.rules.capNone': '거래당 한도 없음',
    'receipts.rules.cap': '거래당 최대 {amount}',
    'receipts.rules.privacyOn': '비공개 교환 허용',
    'receipts.rules.privacyOff': '비공개 교환 안 함',
  },
})

/** The limits in force when it was proposed, without the tools that were switched off. */
export function rulesText({ agent }: AgentReceipt): string {
  const { maxTradeUsd, privacyEnabled } = asRecord(asRecord(agent)['permissions'])
  const cap =
    typeof maxTradeUsd === 'number'
      ? t('receipts.rules.cap', { amount: formatUsd(maxTradeUsd) })
      : t('receipts.rules.capNone')
  return `${cap} · ${t(privacyEnabled === true ? 'receipts.rules.privacyOn' : 'receipts.rules.privacyOff')}`
}

export function disabledTools({ agent }: AgentReceipt): string {
  return asList(asRecord(asRecord(agent)['permissions'])['disabledTools'])
    .map(asText)
    .filter(Boolean)
    .join(', ')
}

/** `send(to=bob.eth, amount=2)` */
export function toolCallText({ action }: AgentReceipt): string {
  const args = Object.entries(action.args).map(([name, value]) => `${name}=${asText(value)}`)
  return `${action.tool}(${args.join(', ')})`
}

/** "—" for what is no time. */
export function receiptTime(ms: unknown): string {
  const isTime = typeof ms === 'number' && !Number.isNaN(new Date(ms).getTime())
  return isTime ? formatUnixTime(ms / 1000) : '—'
}
