import type { ReactNode } from 'react'

import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { asksForMemo } from '#intents/core/asksForMemo.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useIntentsScreenT } from './texts.ts'

interface DeliveryFields {
  readonly delivery: 'mine' | 'external'
  readonly address: string
  readonly noMemoFor?: string | undefined
}

export function DeliveryChoice({
  fields,
  form: { receiver, receivers, recipient, isRecipient, memo },
  onChange,
  title,
  addressLabel,
  badAddress,
  refusal,
  noReceiver,
  children,
}: {
  fields: DeliveryFields
  form: {
    readonly receivers: readonly WalletAccount[]
    readonly receiver: WalletAccount | undefined
    readonly recipient: string
    readonly isRecipient: boolean
    readonly memo: ReturnType<typeof asksForMemo>
  }
  onChange: (changed: Partial<DeliveryFields & { readonly accountId: string }>) => void
  title: string
  addressLabel: string
  badAddress: string
  /** Why nothing can be paid to it. */
  refusal?: string | undefined
  noReceiver: string
  children?: ReactNode
}) {
  const t = useIntentsScreenT()
  const nameOf = useFullAccountName()
  return (
    <Section title={title}>
      <div className="z-group">
        <Segments
          label={title}
          choices={[
            { id: 'mine', text: t('myWallet') },
            { id: 'external', text: t('anotherAddress') },
          ]}
          chosen={fields.delivery}
          onChoose={(delivery) => onChange({ delivery })}
        />
        {fields.delivery === 'external' ? (
          <TextField
            code
            hideLabel
            label={addressLabel}
            placeholder={addressLabel}
            value={fields.address}
            onChange={(address) => onChange({ address: address.trim() })}
            error={recipient !== '' && (isRecipient ? refusal : badAddress)}
          />
        ) : receiver ? (
          <Rows>
            {receivers.length > 1 && (
              <SelectRow
                label={t('account')}
                options={receivers.map((one) => ({ id: one.id, text: nameOf(one) }))}
                chosen={receiver.id}
                onChoose={(accountId) => onChange({ accountId })}
              />
            )}
            <CopyRow code label={addressLabel} value={recipient} />
          </Rows>
        ) : (
          <Notice tone="wait">{noReceiver}</Notice>
        )}
        {memo && isRecipient && (
          <WarningBox
            agree={{
              text: t('noMemoAck'),
              checked: memo === 'answered',
              onChange: (isChecked) => onChange({ noMemoFor: isChecked ? recipient : undefined }),
            }}
          >
            {t('noMemo')}
          </WarningBox>
        )}
        {children}
      </div>
    </Section>
  )
}
