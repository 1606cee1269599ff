import { Choices } from '#app/ui/Choices.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useCommonT } from '#app/i18n/common.ts'
import { pqT, usePqT } from '#pq/texts.ts'
import { recipientT } from '#send/rules/texts.ts'
import { usePayee } from '#send/rules/usePayee.ts'

import type { PqHolder } from './PqTokenField.tsx'
import type { PqAccountView } from './usePqAccount.ts'

/** What is wrong with the typed recipient, in words; `coin` is the contract of what is sent. */
export function usePqRecipient(
  { account, chain }: Pick<PqHolder, 'account' | 'chain'>,
  to: string,
  { from, coin }: { from: string | undefined; coin: string | undefined },
) {
  const error = usePayee(account).refusalOf({ network: chain.id, to, from, coin })
  const missing = to.trim() === '' ? pqT('send.missingTo') : error && recipientT('recipient.another')
  return { error, missing }
}

export function PqRecipientField({
  view,
  value,
  onChange,
  error,
}: {
  view: PqAccountView
  value: string
  onChange: (text: string) => void
  error: string | undefined
}) {
  const t = usePqT()
  const common = useCommonT()
  const main = view.account.evmAddress
  return (
    <div className="z-stack">
      <TextField label={common('common.to')} code value={value} onChange={onChange} error={error} />
      <Choices
        label={t('send.ownLabel')}
        choices={[{ id: main, text: t('send.own') }]}
        chosen={value.trim().toLowerCase() === main.toLowerCase() ? main : undefined}
        onChoose={onChange}
      />
    </div>
  )
}
