import { AmountField } from '#app/ui/AmountField.tsx'
import { FileField } from '#app/ui/FileField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { FEE_BPS } from '#core/chains/fees.ts'

import { type LaunchForm, LONGEST_TICKER } from './prepareLaunch.ts'
import { useLaunchT } from './texts.ts'

const FEE_SPLIT_OPTIONS = ['creator', 'lp', 'burn'] as const

const tickerOf = (typed: string) =>
  typed
    .replace(/[^a-z\d]/gi, '')
    .slice(0, LONGEST_TICKER)
    .toUpperCase()

export function LaunchFields({ form, onChange }: { form: LaunchForm; onChange: (form: LaunchForm) => void }) {
  const t = useLaunchT()
  const text = (
    field: Exclude<keyof LaunchForm, 'image' | 'feeSplit'>,
    clean = (typed: string) => typed,
  ) => ({
    value: form[field],
    onChange: (typed: string) => onChange({ ...form, [field]: clean(typed) }),
  })
  return (
    <>
      <TextField label={t('launch.name')} placeholder="Monad Rock" {...text('name')} />
      <TextField label={t('launch.ticker')} placeholder="ROCK" verbatim {...text('symbol', tickerOf)} />
      <FileField
        label={t('launch.image')}
        choose={t('launch.imageChoose')}
        accept="image/*"
        file={form.image}
        onChange={(image) => onChange({ ...form, image })}
      />
      <TextArea
        label={t('launch.description')}
        placeholder={t('launch.descriptionPh')}
        {...text('description')}
      />
      {(
        [
          ['twitter', 'X / Twitter'],
          ['telegram', 'Telegram'],
          ['website', t('launch.website')],
        ] as const
      ).map(([field, label]) => (
        <TextField
          key={field}
          label={label}
          hideLabel
          placeholder={label}
          inputMode="url"
          verbatim
          {...text(field)}
        />
      ))}
      <AmountField
        label={t('launch.firstBuy')}
        coin="MON"
        note={t('launch.firstBuyNote', { pct: FEE_BPS / 100 })}
        {...text('firstBuyMon')}
      />
      <div className="z-field">
        <p className="z-label" aria-hidden="true">
          {t('launch.feeTo')}
        </p>
        <Segments
          label={t('launch.feeTo')}
          choices={FEE_SPLIT_OPTIONS.map((id) => ({ id, text: t(`launch.split.${id}`) }))}
          chosen={form.feeSplit}
          onChoose={(feeSplit) => onChange({ ...form, feeSplit })}
        />
        <p className="z-note">{t(`launch.split.${form.feeSplit}Note`)}</p>
      </div>
    </>
  )
}
