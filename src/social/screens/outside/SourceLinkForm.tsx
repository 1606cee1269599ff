/*
 * Asks for the fields that an adapter declares and links the account with them through the sources
 * store. The typed values are kept by field key; `useRun` clears the last problem at the start,
 * shows a new one on failure and calls `onDone` on success. After a failure the values stay, so
 * they can be corrected and sent again.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SecretInput } from '#app/ui/SecretInput.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { sourceErrorDict } from '#social/sources/errorTexts.ts'
import type { SourceAdapter } from '#social/sources/SourceAdapter.ts'
import { type SourceErrorInfo, sourceErrorInfo, sourceErrorText } from '#social/sources/SourceError.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import { useOutsideT } from './texts.ts'

const FIELD_MAX = 300

/** What a network wants to know of its user. It lives only in this form, and in the sealed account afterwards. */
export function SourceLinkForm({
  adapter: { id, name, fields },
  onDone,
}: {
  adapter: SourceAdapter
  onDone: () => void
}) {
  const t = useOutsideT()
  const say = sourceErrorDict.useT()
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({})
  const [problem, setProblem] = useState<SourceErrorInfo>()
  const { busy, run } = useRun({
    onStart: () => setProblem(undefined),
    onSuccess: onDone,
    onError: (error) => setProblem(sourceErrorInfo(error)),
  })
  // An optional field counts as filled whatever it holds; one without that mark needs more than
  // blanks.
  const isComplete = fields.every(({ key, optional }) => optional ?? typed[key]?.trim())
  return (
    <form
      className="z-group"
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and load the page anew.
        event.preventDefault()
        if (isComplete) void run(() => useSourcesStore.getState().link(id, typed))
      }}
    >
      <p className="z-note">{t(`help.${id}`)}</p>
      {fields.map(({ key, secret }) => {
        // The label's key is put together from network and field, which the typed dictionary can't
        // check, hence the cast.
        const field = {
          label: (t as (text: string) => string)(`f.${id}.${key}`),
          value: typed[key] ?? '',
          disabled: busy,
          // Cut here, so the limit holds for both kinds of input: of 310 pasted characters the
          // first 300 stay.
          onChange: (text: string) => setTyped({ ...typed, [key]: text.slice(0, FIELD_MAX) }),
        }
        return secret ? (
          <SecretInput key={key} {...field} wrap="anywhere" />
        ) : (
          <TextField key={key} {...field} verbatim />
        )
      })}
      {problem && <Notice tone="bad">{sourceErrorText(say, problem)}</Notice>}
      <div className="z-chips">
        <Button type="submit" busy={busy} disabled={!isComplete}>
          {t(busy ? 'src.linking' : 'src.link', { name })}
        </Button>
        <Button intent="plain" disabled={busy} onClick={onDone}>
          {t('src.cancel')}
        </Button>
      </div>
    </form>
  )
}
