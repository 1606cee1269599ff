import { type ReactNode, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { TextField } from '#app/ui/TextField.tsx'

import { useRevealT } from './texts.ts'

/** Typed by hand, so that nobody removes a wallet by accident. The same in every language. */
const WORD = 'WIPE'

export function TypedWipe({
  busy,
  onConfirm,
  children,
}: {
  busy: boolean
  onConfirm: () => void
  children: ReactNode
}) {
  const t = useRevealT()
  const [typed, setTyped] = useState('')
  return (
    <>
      <TextField
        code
        label={t('wipe.label')}
        placeholder={t('wipe.placeholder')}
        value={typed}
        onChange={setTyped}
      />
      <Footer>
        <BigButton variant="bad" busy={busy} disabled={typed !== WORD} onClick={onConfirm}>
          {children}
        </BigButton>
      </Footer>
    </>
  )
}
