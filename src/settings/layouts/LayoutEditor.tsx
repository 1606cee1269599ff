/*
 * Lets a person change a layout one field at a time. It keeps no state: the rows show the values
 * in `spec`, and a press reports a change of a single field through `onChange`, which the caller
 * merges into a new spec. The chosen shell decides which of the other fields are offered.
 */
import { LAYOUT_OPTIONS, type LayoutField, type LayoutSpec } from '#app/settings/core/layouts.ts'
import { Choices } from '#app/ui/Choices.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { StudioField } from '#settings/StudioField.tsx'

import { type PartKey, useLayoutWords } from './layoutWords.ts'
import { useLayoutT } from './texts.ts'

/**
 * The mapped type ties a field to its own values, so inside the generic `chips` the ids have the
 * type that `fits`, `chosen` and `onChange` need for that same field.
 */
const OPTIONS: { readonly [Field in LayoutField]: readonly LayoutSpec[Field][] } = LAYOUT_OPTIONS

const POWER_FIELDS = [
  ['home', 'layout.walletTab'],
  ['actions', 'layout.mainButtons'],
  ['holdings', 'layout.coins'],
  ['trade', 'layout.tradeTab'],
] as const

export function LayoutEditor({
  spec,
  onChange,
}: {
  spec: LayoutSpec
  onChange: (change: Partial<LayoutSpec>) => void
}) {
  const t = useLayoutT()
  const words = useLayoutWords()
  // The simple shell leaves out the power fields and lets only 'pill' and 'dock' be picked for
  // `nav`.
  const simple = spec.shell === 'simple'
  // Draws the row of choices for one field. A value that doesn't fit stays visible but is
  // disabled.
  const chips = <Field extends Exclude<LayoutField, 'shell'>>(
    field: Field,
    title: string,
    fits: (value: LayoutSpec[Field]) => boolean = () => true,
  ) => (
    <Choices
      label={title}
      choices={OPTIONS[field].map((id) => ({
        id,
        text: words(`${field}.${id}` as PartKey),
        disabled: !fits(id),
      }))}
      chosen={spec[field]}
      onChoose={(value) => onChange({ [field]: value })}
    />
  )
  return (
    <Pane>
      <StudioField label={t('layout.app')} note={t(simple ? 'layout.appNoteSimple' : 'layout.appNotePower')}>
        <Choices
          label={t('layout.app')}
          choices={OPTIONS.shell.map((id) => ({ id, text: t(`layout.${id}`) }))}
          chosen={spec.shell}
          onChoose={(shell) => onChange({ shell })}
        />
      </StudioField>
      <StudioField label={t('layout.tabs')} note={simple && t('layout.tabsNoteSimple')}>
        {chips('nav', t('layout.tabs'), (nav) => !simple || nav === 'pill' || nav === 'dock')}
      </StudioField>
      <StudioField label={t('layout.spacing')}>{chips('density', t('layout.spacing'))}</StudioField>
      <StudioField label={t('layout.textSize')}>{chips('textScale', t('layout.textSize'))}</StudioField>
      {simple ? (
        <p className="z-note">{t('layout.powerOnly')}</p>
      ) : (
        POWER_FIELDS.map(([field, title]) => (
          <StudioField key={field} label={t(title)}>
            {chips(field, t(title))}
          </StudioField>
        ))
      )}
    </Pane>
  )
}
