/*
 * Leads from a button to a password field and on to the keys, which the caller draws. The password
 * goes to `ask`; what that resolves to is stored inside the `shown` state, and a rejection becomes
 * the field's error through revealFault. Hiding puts another state in place of `shown`, and this
 * component's hold on the keys goes with it.
 */
import { type ReactNode, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { revealFault } from './revealFault.ts'
import { useRevealT } from './texts.ts'

/**
 * `keys` exists in the `shown` variant alone, so the compiler refuses to read it in another state,
 * and no step back can forget to clear it.
 */
type Reveal<Keys> = { at: 'closed' | 'asking' } | { at: 'shown'; keys: Keys }

/** Private keys behind the wallet's password. They are in memory only while they are seen. */
export function KeysReveal<Keys>({
  words,
  ask,
  hidden,
  children,
}: {
  /**
   * `open` labels the button of the closed state, `show` the one that sends the password.
   */
  words: { open: string; show: string }
  /**
   * Has to reject on a wrong password: whatever it resolves to is shown as the keys.
   */
  ask: (password: string) => Promise<Keys>
  /** Where hiding leads: `asking` for who looks again soon. */
  hidden: 'closed' | 'asking'
  /**
   * Called during render, and only in the `shown` state. A copy of the keys that the caller makes
   * in there is not dropped by hiding.
   */
  children: (keys: Keys) => ReactNode
}) {
  const t = useRevealT()
  // The keys sit inside an object, so even a `Keys` that is itself a function is stored as it is.
  // Passed bare to the setter, it would be called as an updater; useSecret wraps its value for
  // that reason.
  const [reveal, go] = useState<Reveal<Keys>>({ at: 'closed' })
  const [password, setPassword] = useState('')
  const [error, setError] = useState<string>()
  const { busy, run } = useRun<Keys>({
    onStart: () => setError(undefined),
    onSuccess: (keys) => {
      // Without this, hiding to `asking` would bring the field back with the password still in it,
      // one click away from the keys. Cleared, the field is empty and its button disabled.
      setPassword('')
      go({ at: 'shown', keys })
    },
    // The state stays `asking` and the password stays in the field, so a typing mistake can be
    // corrected.
    onError: (thrown) => setError(revealFault(thrown)),
  })
  // Shared by the Enter key and the button, so both take the same path and use the password of the
  // latest render.
  const show = () => void run(() => ask(password))
  switch (reveal.at) {
    case 'closed':
      return (
        <BigButton variant="ghost" icon="eye" onClick={() => go({ at: 'asking' })}>
          {words.open}
        </BigButton>
      )
    case 'asking':
      return (
        <>
          <PasswordField
            autoFocus
            value={password}
            onChange={setPassword}
            placeholder={t('secret.confirmPassword')}
            onEnter={show}
            error={error}
          />
          <BigButton busy={busy} disabled={password === ''} onClick={show}>
            {words.show}
          </BigButton>
        </>
      )
    case 'shown':
      return (
        <>
          {children(reveal.keys)}
          <BigButton variant="ghost" icon="eyeOff" onClick={() => go({ at: hidden })}>
            {t('secret.hide')}
          </BigButton>
        </>
      )
  }
}
