import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { toast } from '#app/ui/toast.ts'
import { transactionPage } from '#core/chains/transactionPage.ts'
import { formatRulePrice, liveTrigger } from '#orders/rules/core/evaluate.ts'
import { isFinished, type OrderRule } from '#orders/rules/core/orderRule.ts'
import { describeRuleLocal } from '#orders/rules/describeRule.ts'
import { cancelRule, forgetRule, rearmRule } from '#orders/rules/ruleStore.ts'

import { useOrdersT } from './texts.ts'

const TONES = { armed: 'good', alerting: 'wait', fired: undefined, cancelled: undefined } as const
const ACTS = { cancel: cancelRule, rearm: rearmRule, remove: forgetRule }

export function RuleRow({ rule }: { rule: OrderRule }) {
  const t = useOrdersT()
  const { status, lastError, lastTxHash } = rule
  const button = (name: keyof typeof ACTS) => (
    <Button
      key={name}
      intent="ghost"
      onClick={() =>
        void ACTS[name](rule.owner, rule.id).catch((error: unknown) => toast(humanizeError(error), 'alert'))
      }
    >
      {t(`orders.row.${name}`)}
    </Button>
  )
  return (
    <Pane className="rule">
      <p>
        {describeRuleLocal(rule)}
        {rule.kind === 'trailing' &&
          !isFinished(rule) &&
          ` · ${t('orders.row.triggerNow', { price: formatRulePrice(liveTrigger(rule)) })}`}
      </p>
      {lastError && <Notice tone="bad">{lastError}</Notice>}
      <div className="orders-line">
        <span>
          <Tag tone={TONES[status]}>{t(`orders.status.${status}`)}</Tag>
          {rule.source === 'agent' && <Tag>{t('orders.row.agent')}</Tag>}
          {lastTxHash && <ReceiptLink hash={lastTxHash} href={transactionPage('monad', lastTxHash)} />}
        </span>
        {status === 'alerting' && button('rearm')}
        {button(isFinished(rule) ? 'remove' : 'cancel')}
      </div>
    </Pane>
  )
}
