import { useState } from 'react'
import type { Hex } from 'viem'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import type { Done } from '#lib/outcome.ts'
import { RecipientNotes } from '#privacy/confidential/panel/RecipientNotes.tsx'
import { nextVirtualNonce } from '#privacy/pool/moves/openMove.ts'
import { assertCanReceive, privateSend, strictAddress } from '#privacy/pool/moves/privateSend.ts'

import { PoolMark } from './PoolMark.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { shownAmount } from './shownAmount.ts'
import { useDzT } from './texts.ts'
import { usePoolAmount } from './usePoolAmount.tsx'

export function SendSheet({ network, owner, tokens, balances, registered, onClose }: PoolSheetProps) {
  const t = useDzT()
  const common = useCommonT()
  const own = owner.account.evmAddress
  const [recipient, setRecipient] = useState('')
  const { token, amount, shown, missing, fields } = usePoolAmount(tokens, balances, t('dz.asset'))
  const flow = useFlow<{ readonly to: Hex }, Done>({
    plan: async () => {
      await assertCanReceive(network, own, token, recipient)
      await nextVirtualNonce(network, own)
      return { to: strictAddress(recipient) }
    },
    act: (plan, onProgress) =>
      privateSend(network, { ...owner, intent: plan, onProgress }, token, plan.to, amount),
  })
  const unsure = { text: t('dz.unsure') }
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t('dz.tab.send'),
        text: t('dz.desc.send'),
        button: common('act.review'),
        missing: missing ?? (recipient ? undefined : t('dz.to.missing')),
        children: (
          <>
            {fields}
            <TextField
              label={t('dz.recipientUser')}
              code
              placeholder="0x…"
              value={recipient}
              onChange={(text) => setRecipient(text.trim())}
            />
            {registered === false && <Notice icon="info">{t('dz.tip')}</Notice>}
          </>
        ),
      }}
      review={({ to }) => ({
        title: t('dz.check'),
        lead: {
          mark: <PoolMark network={network} token={token} />,
          amount: shownAmount(amount, { ...token, symbol: '' }).trim(),
          symbol: token.symbol,
        },
        children: <RecipientNotes account={owner.account} to={to} />,
        facts: {},
        button: t('dz.btn.send', { amount: shown }),
        doing: t('dz.status.send'),
      })}
      done={() => ({ title: t('dz.done.send', { amount: shown }) })}
      unsure={() => unsure}
      pending={() => unsure}
    />
  )
}
