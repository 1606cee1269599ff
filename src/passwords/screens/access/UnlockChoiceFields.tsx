/*
 * Form parts for choosing how a vault will be unlocked, used by both setup and recovery. They hold
 * no state: values and setters come from the caller's UnlockChoice, so both parts must get the
 * same one.
 */
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { MIN_PIN } from '#passwords/session/access/pinFault.ts'

import { useAccessT } from './texts.ts'
import { type UnlockChoice, useProtection } from './useUnlockChoice.ts'

export function UnlockMethodRows({ choice }: { choice: UnlockChoice }) {
  const t = useAccessT()
  const kept = useProtection()
  // Without passkeys there is nothing to choose, so the whole section is left out.
  if (!useKovra().state.passkeysSupported) return null
  return (
    <Section title={t('method.title')}>
      <RadioRows
        label={t('method.title')}
        rows={[
          { id: 'passkey', name: t('method.passkey'), note: t('method.passkey.note') },
          { id: 'device', name: t('method.device'), note: t('method.device.note', kept) },
        ]}
        chosen={choice.method}
        onChoose={choice.setMethod}
      />
    </Section>
  )
}

/**
 * Shown only while the choice asks for a PIN. Each field passes on just its own half, and the two
 * are not compared here; the forms read choice.fault before they submit.
 */
export function PinPair({ choice: { asksPin, pins, setPins } }: { choice: UnlockChoice }) {
  const t = useAccessT()
  if (!asksPin) return null
  return (
    <div className="z-group">
      <PasswordField
        label={t('pin.new')}
        note={t('pin.hint', { count: MIN_PIN })}
        managed="new-password"
        value={pins.pin}
        onChange={(pin) => setPins({ pin })}
      />
      <PasswordField
        label={t('pin.again')}
        managed="new-password"
        value={pins.again}
        onChange={(again) => setPins({ again })}
      />
    </div>
  )
}
