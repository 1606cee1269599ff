/*
 * Draws the lock screen as a fixed picture, with the password error already showing. No state is
 * kept: the field is given a constant value and a constant error, so neither prop follows what is
 * typed.
 */
import { BigButton } from '#app/ui/BigButton.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'

/**
 * Takes the place of a state setter, so the change event ends here.
 */
const nothing = () => undefined

export function Lock() {
  return (
    <PageShell narrow>
      <Halo size={420} className="z-halo--lock" />
      <div className="z-brand">
        <Logo size={72} />
        <p className="z-title">Locked, and only you have the key</p>
      </div>
      <div className="z-stack">
        <BigButton icon="touch">Unlock with Face ID</BigButton>
        <p className="z-note z-center">or with your password</p>
        <PasswordField
          value="1234567890"
          onChange={nothing}
          placeholder="Password"
          error="That password doesn’t open this wallet."
        />
        <BigButton variant="ghost">Unlock</BigButton>
        <BigButton variant="plain">Forgot your password?</BigButton>
      </div>
    </PageShell>
  )
}
