/*
 * Draws the form for one entry, with the fields its kind calls for. The form itself lives with the
 * caller: each input reports only the part it changed through onChange. Password and extra fields
 * share keepingLines, so that a pasted key keeps its line breaks in an input of one line. The
 * password can also be filled from the generator, which opens in a sheet.
 */
import { type ClipboardEvent, useState } from 'react'

import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { useSecretT } from '#app/ui/secretTexts.ts'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import type { EntryField } from '#passwords/core/records/entry.ts'
import { Generator } from '#passwords/screens/generator/Generator.tsx'

import { type EntryForm, secretLabel } from './entryForm.ts'
import { useItemsT } from './texts.ts'

/** The fields that the entry's kind has. The others keep their values. */
export function EntryFields({
  form,
  isNew,
  onChange,
}: {
  form: EntryForm
  isNew: boolean
  onChange: (part: Partial<EntryForm>) => void
}) {
  const t = useItemsT()
  // The kind picks the blocks below. A note gets neither block but a taller notes area, a totp
  // entry gets addresses and the code's setup without a username or password, and a login gets
  // both blocks.
  const { type } = form
  // Ties an input to the form field of the same name. These are all plain text while being edited,
  // websites and tags included.
  const bind = (name: 'title' | 'username' | 'password' | 'urls' | 'totp' | 'notes' | 'tags') => ({
    value: form[name],
    onChange: (text: string) => onChange({ [name]: text }),
  })
  return (
    <>
      <TextField label={t('name')} autoFocus={isNew} {...bind('title')} />
      {type !== 'note' && type !== 'totp' && (
        <>
          <TextField
            label={t(type === 'card' ? 'cardName' : 'usernameOrEmail')}
            verbatim
            {...bind('username')}
          />
          <PasswordLine label={t(secretLabel(type))} {...bind('password')} />
        </>
      )}
      {(type === 'login' || type === 'totp') && (
        <>
          <TextArea label={t('urls')} note={t('urls.hint')} rows={2} code purpose="text" {...bind('urls')} />
          <TextField label={t('totp')} note={t('totp.hint')} code purpose="secret" {...bind('totp')} />
        </>
      )}
      <TextArea
        label={t('notes')}
        rows={type === 'note' ? 8 : 3}
        verbatim
        purpose="secret"
        {...bind('notes')}
      />
      <ExtraFields fields={form.fields} onChange={(fields) => onChange({ fields })} />
      <TextField label={t('tags')} note={t('tags.hint')} {...bind('tags')} />
      <Check checked={form.favorite} onChange={(favorite) => onChange({ favorite })}>
        {t('favorite')}
      </Check>
    </>
  )
}

/** A field of one line makes blanks of pasted line breaks, and a private key is none without them. */
function keepingLines(value: string, onChange: (text: string) => void) {
  // The two handlers belong together: onPaste stores the text with its breaks, and onChange keeps
  // the input's flattened copy from overwriting it.
  return {
    onPaste: (event: ClipboardEvent<HTMLInputElement>) => {
      const { selectionStart, selectionEnd, value: shownText } = event.currentTarget
      const text = event.clipboardData.getData('text')
      // Only a paste that replaces the whole content is taken over; an empty input counts, with 0,
      // 0 and length 0. Breaks at the ends alone don't matter, so a password copied with a
      // trailing newline is left to the browser.
      if (selectionStart !== 0 || selectionEnd !== shownText.length || !/[\r\n]/.test(text.trim())) return
      // Without this the browser would also insert its own version of the text, on one line.
      event.preventDefault()
      onChange(text)
    },
    // A stored "a", line break, "b" comes back as "ab". That equals the value without its breaks,
    // so it is ignored, while "abc" counts as typing and replaces the stored text.
    onChange: (typed: string) => {
      // Where something was typed before, a pasted key is reported again when the field is left, without its line breaks.
      if (typed !== value.replace(/[\r\n]/g, '')) onChange(typed)
    },
  }
}

function PasswordLine({
  label,
  value,
  onChange,
}: {
  label: string
  value: string
  onChange: (text: string) => void
}) {
  const t = useItemsT()
  const secretT = useSecretT()
  const [shown, setShown] = useState(false)
  const [generating, setGenerating] = useState(false)
  // Spread onto the input below, this supplies both onPaste and onChange, so no other onChange may
  // follow it there.
  const typing = keepingLines(value, onChange)
  // Using a value stores it and closes the sheet. Copying one goes straight to onChange, so it is
  // stored too but the sheet stays open.
  const take = (generated: string) => {
    onChange(generated)
    setGenerating(false)
  }
  return (
    <div className="kovra-line">
      <TextField
        label={label}
        code
        purpose="secret"
        type={shown ? 'text' : 'password'}
        autoComplete="new-password"
        value={value}
        {...typing}
        after={
          <button
            className="z-chip z-chip--in"
            type="button"
            aria-pressed={shown}
            onClick={() => setShown(!shown)}
          >
            {secretT(shown ? 'secret.hide' : 'secret.show')}
          </button>
        }
      />
      <Button intent="ghost" icon="dice" onClick={() => setGenerating(true)}>
        {t('generate')}
      </Button>
      {generating && (
        <BottomSheet title={t('generate.title')} onClose={() => setGenerating(false)}>
          {/* What was copied is soon in use somewhere, and the clipboard forgets it. */}
          <Generator onUse={take} onCopied={onChange} />
        </BottomSheet>
      )}
    </div>
  )
}

function ExtraFields({
  fields,
  onChange,
}: {
  fields: readonly EntryField[]
  onChange: (fields: readonly EntryField[]) => void
}) {
  const t = useItemsT()
  // Fields have no id, so their position serves as key, as the number in the labels (counted from
  // 1) and as the place to change or remove.
  const row = (field: EntryField, at: number) => {
    const n = at + 1
    // with and toSpliced return new arrays, so the caller's read-only list is left untouched and a
    // change arrives as a new list.
    const change = (part: Partial<EntryField>) => onChange(fields.with(at, { ...field, ...part }))
    // Shared by the hidden and the open input, so ticking the box swaps the kind of input and
    // keeps the value and the paste handling.
    const value = {
      label: t('extra.value', { n }),
      hideLabel: true,
      placeholder: t('value'),
      value: field.value,
      ...keepingLines(field.value, (text) => change({ value: text })),
    }
    return (
      <div key={at} className="z-pair">
        <TextField
          label={t('extra.name', { n })}
          hideLabel
          placeholder={t('name')}
          value={field.name}
          onChange={(name) => change({ name })}
        />
        {field.secret ? (
          <PasswordField {...value} managed="new-password" />
        ) : (
          <TextField {...value} verbatim purpose="secret" />
        )}
        <div className="kovra-line kovra-across">
          <Check checked={field.secret} onChange={(secret) => change({ secret })}>
            {t('extra.hidden')}
          </Check>
          <IconButton
            icon="trash"
            label={t('extra.remove', { n })}
            onClick={() => onChange(fields.toSpliced(at, 1))}
          />
        </div>
      </div>
    )
  }
  return (
    <div className="z-group" role="group" aria-label={t('extra')}>
      <p className="z-label">{t('extra')}</p>
      {fields.map(row)}
      <div className="kovra-keys">
        <Button
          intent="ghost"
          icon="plus"
          onClick={() => onChange([...fields, { name: '', value: '', secret: true }])}
        >
          {t('extra.add')}
        </Button>
      </div>
    </div>
  )
}
