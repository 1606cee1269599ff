import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { AmountField } from '#app/ui/AmountField.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { spendableRaw } from '#core/chains/gasReserve.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { TokenOption } from '#portfolio/picker/tokenOption.ts'
import { TokenSelect } from '#portfolio/picker/TokenSelect.tsx'

import { PRIVACY_OUTPUTS, type PrivacyOutput } from './core/privacyOutputs.ts'
import { type PrivacyFields, type PrivacyForm, rowKey } from './readPrivacyForm.ts'
import { usePrivacySwapT } from './texts.ts'

interface FieldsProps {
  fields: PrivacyFields
  form: PrivacyForm
  onChange: (changed: Partial<PrivacyFields>) => void
}

/** What pays, what it becomes, and where that goes. */
export function PrivacySwapFields({
  row,
  routeMin = 0,
  ...props
}: FieldsProps & { row: PortfolioRow; routeMin: number | undefined }) {
  const t = usePrivacySwapT()
  const { fields, form, onChange } = props
  const { symbol, decimals, address } = row.token
  const min = formatAmount(routeMin, 6)
  const balance = formatAmount(row.ui, 6)
  const errors = {
    empty: undefined,
    unreadable: undefined,
    tooFine: t('pv.tooFine', { symbol, decimals }),
    over: t('pv.over', { balance, symbol }),
    belowMin: t('pv.routeMin', { min, symbol }),
  }
  const minimum =
    row.ui < routeMin
      ? t('pv.routeMinBelow', { min, symbol, balance })
      : routeMin > 0 && t('pv.routeMin', { min, symbol })
  return (
    <>
      <AmountField
        label={t('pv.spendFrom')}
        value={fields.amount}
        onChange={(amount) => onChange({ amount })}
        coin={
          <TokenSelect
            compact
            label={t('pv.spendFrom')}
            value={holdingOption(row)}
            options={form.rows.map(holdingOption)}
            onChange={({ key }) => onChange({ rowKey: key, amount: '' })}
          />
        }
        balance={t('pv.balance', { amount: balance })}
        onMax={() =>
          onChange({ amount: amountText(spendableRaw(row.chainId, address, row.raw, decimals), decimals) })
        }
        error={form.fault && errors[form.fault]}
        note={minimum}
      />
      <TokenSelect
        label={t('pv.deliverAs')}
        value={outputOption(form.output, t)}
        options={PRIVACY_OUTPUTS.map((output) => outputOption(output, t))}
        onChange={({ key }) => onChange({ outputId: key, address: '' })}
      />
      <DeliverTo {...props} />
    </>
  )
}

function DeliverTo({ fields, form, onChange }: FieldsProps) {
  const t = usePrivacySwapT()
  const nameOf = useFullAccountName()
  const { output, receiver, receivers, recipient } = form
  const addressLabel = t('pv.recipientPlaceholder', { code: output.code })
  return (
    <Section title={t('pv.deliverTo')}>
      <div className="z-group">
        <Segments
          label={t('pv.deliverTo')}
          choices={[
            { id: 'mine', text: t('pv.myWallet') },
            { id: 'external', text: t('pv.external') },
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
            error={recipient !== '' && !form.isRecipient && t('pv.badRecipient', { output: output.label })}
          />
        ) : receiver ? (
          <Rows>
            {receivers.length > 1 && (
              <SelectRow
                label={t('pv.account')}
                options={receivers.map((one) => ({ id: one.id, text: nameOf(one) }))}
                chosen={receiver.id}
                onChoose={(accountId) => onChange({ accountId })}
              />
            )}
            <CopyRow code label={addressLabel} value={recipient} />
          </Rows>
        ) : (
          <Notice tone="wait">{t('pv.noReceiver', { output: output.label })}</Notice>
        )}
      </div>
    </Section>
  )
}

const holdingOption = (row: PortfolioRow): TokenOption => ({
  key: rowKey(row),
  symbol: row.token.symbol,
  chainId: row.chainId,
  chainName: row.chainName,
  address: row.token.address,
  sub: formatAmount(row.ui, 4),
})

const outputOption = (
  { id, code, label, chainId, maxPrivacy }: PrivacyOutput,
  t: ReturnType<typeof usePrivacySwapT>,
): TokenOption => ({
  key: id,
  symbol: code,
  name: label,
  chainId,
  address: 'native',
  chainName: t(maxPrivacy ? 'pv.kind.privacyCoin' : 'pv.kind.delinked'),
})
