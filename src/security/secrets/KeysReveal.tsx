import { type ReactNode, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmIdentity } from '#security/identity/ConfirmIdentity.tsx'

import { useRevealT } from './texts.ts'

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
  // In memory only while they are seen.
  const [keys, setKeys] = useState<Keys>()
  if (keys !== undefined) {
    const hide = () => {
      setKeys(undefined)
      setOpen(!closes)
    }
    return (
      <>
        {children(keys)}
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
    <ConfirmIdentity open={ask} onOpened={(opened) => setKeys(() => opened)}>
      {({ confirm }) => <BigButton {...confirm}>{words.show}</BigButton>}
    </ConfirmIdentity>
  )
}
