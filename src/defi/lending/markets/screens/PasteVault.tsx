/*
 * Takes a pasted vault address, has `resolve` turn it into a vault and hands that to `onAdd`. It
 * is generic over the vault, needing only a name for the toast, and leaves storing and duplicate
 * checks to its callers.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'

import { useLendT } from './texts.ts'
import { useLendControl } from './useLendAction.ts'

/**
 * "0x" and 40 hex digits. It is only a lower bound that keeps the button off; judging the text is
 * left to `resolve`.
 */
const ADDRESS_LENGTH = 42

export function PasteVault<Vault extends { name: string }>({
  note,
  resolve,
  isListed,
  onAdd,
}: {
  note: string
  resolve: (text: string) => Promise<Vault>
  isListed: (vault: Vault) => boolean
  onAdd: (vault: Vault) => void
}) {
  const t = useLendT()
  const common = useCommonT()
  const { blocked } = useLendControl()
  const [text, setText] = useState('')
  const [error, setError] = useState<string>()
  const { busy, run } = useRun<Vault>({
    onSuccess: (vault) => {
      // A vault that is already listed isn't added again, and the text stays in the field.
      if (isListed(vault)) return toast(t('lend.toast.already'))
      onAdd(vault)
      setText('')
      toast(t('lend.toast.added', { name: vault.name }), 'info', 6_000)
    },
    onError: (failure) => setError(humanizeError(failure)),
  })
  // Undefined doubles as "not now": it switches off the Enter key and disables the button alike.
  const add = blocked || text.length < ADDRESS_LENGTH ? undefined : () => void run(() => resolve(text))
  return (
    <TextField
      code
      label={t('lend.vaults.pastePh')}
      placeholder="0x…"
      value={text}
      onChange={(typed) => {
        // Trimmed at once, so that spaces copied along don't count towards the length.
        setText(typed.trim())
        setError(undefined)
      }}
      onEnter={add}
      note={note}
      error={error}
      after={
        <Button intent="ghost" disabled={!add} busy={busy} onClick={add}>
          {common('act.add')}
        </Button>
      }
    />
  )
}
