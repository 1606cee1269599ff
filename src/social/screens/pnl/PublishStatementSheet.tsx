import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Check } from '#app/ui/Check.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Money } from '#app/ui/Money.tsx'
import { toast } from '#app/ui/toast.ts'
import { formatUsdCents } from '#core/social/records/pnlStatement.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { publishPnlStatement } from '#social/pnl/publishPnlStatement.ts'
import { weeklyPnl } from '#social/pnl/weeklyPnl.ts'
import { useBrethelT } from '#social/screens/brethel/texts.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

export function PublishStatementSheet({
  brethelId,
  period,
  onClose,
  onDone,
}: {
  brethelId: Hex
  period: string
  onClose: () => void
  onDone: () => void
}) {
  const t = useBrethelT()
  const { account, writer } = useSection()
  const [wantsToSign, setSign] = useState(false)
  const signs = wantsToSign && account.evmAddress !== ''
  const { data: week, isPending } = useQuery({
    queryKey: ['social-weekly-pnl', period],
    queryFn: async () => (await weeklyPnl(period)) ?? null,
    gcTime: 0,
  })
  const action = useAction({
    onDone: () => {
      toast(t(signs ? 'bhl.pub.doneSigned' : 'bhl.pub.done'), 'info', 4000)
      onDone()
    },
  })
  return (
    <WriteSheet
      title={t('bhl.pub.title')}
      label={t('bhl.pub.aria')}
      action={action}
      button={t(signs ? 'bhl.pub.goSigned' : 'bhl.pub.goUnsigned')}
      doing={t('bhl.pub.busy')}
      about={[signs, week]}
      missing={!week}
      onConfirm={() =>
        week &&
        action.run((onProgress) => {
          const signer = signs ? { account, keyring } : undefined
          return publishPnlStatement(writer, brethelId, { period, ...week }, signer, { onProgress })
        })
      }
      onClose={onClose}
    >
      {week ? (
        <div>
          <p className="z-title">
            <Money {...(week.cents < 0 && { tone: 'bad' })}>{formatUsdCents(week.cents)}</Money>
          </p>
          <p className="z-note">
            {week.trades === 1
              ? t('bhl.pub.realised.one')
              : t('bhl.pub.realised.other', { n: week.trades.toLocaleString('en-US') })}
          </p>
        </div>
      ) : (
        <p className="z-note">{t(isPending ? 'bhl.pub.adding' : 'bhl.pub.noHistory')}</p>
      )}
      <Check checked={signs} disabled={account.evmAddress === '' || action.blocked} onChange={setSign}>
        <b>{t('bhl.pub.signTitle')}</b>{' '}
        {renderRichText(t('bhl.pub.signBody'), { b: (words) => <b>{words}</b> })}
      </Check>
      <Points points={[t('bhl.pub.rule1'), t(signs ? 'bhl.pub.ruleSigned' : 'bhl.pub.ruleUnsigned')]} />
    </WriteSheet>
  )
}
