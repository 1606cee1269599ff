import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import type { IntentToken } from '#intents/core/intentTokens.ts'

import { useNearIntentsT } from './texts.ts'
import type { IntentsPanelState } from './useIntentsPanel.ts'

export function DeliveryFields({
  panel: { fields, form, change },
  destination,
}: {
  panel: IntentsPanelState
  destination: IntentToken
}) {
  const t = useNearIntentsT()
  const nameOf = useFullAccountName()
  const { chainName: chain, kind, contract } = destination
  const { receiver, receivers, recipient } = form
  const title = t('ni.deliverTo', { chain })
  const addressLabel = t('ni.addressPlaceholder', { chain })
  return (
    <Section title={title}>
      <div className="z-group">
        <Segments
          label={title}
          choices={[
            { id: 'mine', text: t('ni.myWallet') },
            { id: 'external', text: t('ni.anotherAddress') },
          ]}
          chosen={fields.delivery}
          onChoose={(delivery) => change({ delivery })}
        />
        {fields.delivery === 'external' ? (
          <TextField
            code
            hideLabel
            label={addressLabel}
            placeholder={addressLabel}
            value={fields.address}
            onChange={(address) => change({ address: address.trim() })}
            error={recipient !== '' && !form.isRecipient ? t('ni.invalidAddress', { chain }) : undefined}
          />
        ) : receiver ? (
          <>
            {receivers.length > 1 && (
              <Rows>
                <SelectRow
                  label={t('ni.account')}
                  options={receivers.map((one) => ({ id: one.id, text: nameOf(one) }))}
                  chosen={receiver.id}
                  onChoose={(accountId) => change({ accountId })}
                />
              </Rows>
            )}
            <Rows>
              <CopyRow code label={addressLabel} value={recipient} />
            </Rows>
          </>
        ) : (
          <Notice tone="wait">{t('ni.noAccountForChain', { chain })}</Notice>
        )}
        {kind === 'near' && contract !== null && <p className="z-note">{t('ni.nearNeedsNear')}</p>}
        {kind === 'zcash' && <p className="z-note">{t('ni.zcashTransparent')}</p>}
      </div>
    </Section>
  )
}
