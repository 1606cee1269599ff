import { type ReactNode, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'

import { SecretPassword } from './SecretPassword.tsx'
import { useRevealT } from './texts.ts'
import { useSecret } from './useSecret.ts'

export function KeysReveal<Keys>({
  words,
  ask,
  closes,
  children,
}: {
  words: { open: string; show: string }
  ask: (password: string) => Promise<Keys>
  /** Hiding the keys also takes the password's field away. */
  closes: boolean
  children: (keys: Keys) => ReactNode
}) {
  const t = useRevealT()
  const [open, setOpen] = useState(false)
  const asked = useSecret(ask)
  const { byPasskey, field, secret, busy, reveal, forget } = asked
  if (secret !== undefined) {
    const hide = () => {
      forget()
      setOpen(!closes)
    }
    return (
      <>
        {children(secret)}
        <BigButton variant="ghost" icon="eyeOff" onClick={hide}>
          {t('secret.hide')}
        </BigButton>
      </>
    )
  }
  if (!open) {
    return (
      <BigButton variant="ghost" icon="eye" onClick={() => setOpen(true)}>
        {words.open}
      </BigButton>
    )
  }
  return (
    <>
      <SecretPassword of={asked} placeholder={t('secret.confirmPassword')} onEnter={reveal} />
      <BigButton busy={busy} disabled={!byPasskey && field.value === ''} onClick={reveal}>
        {words.show}
      </BigButton>
    </>
  )
}
