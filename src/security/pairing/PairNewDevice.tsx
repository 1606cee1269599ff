import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import {
  isStrongPassword,
  MIN_PASSWORD_LENGTH,
  newPasswordNote,
  passwordStrength,
} from '#app/settings/passwordStrength.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { copySecretText } from '#app/ui/copySecretText.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { StrengthMeter } from '#app/ui/StrengthMeter.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { isPrfUnavailable } from '#keyring/client/passkeys/passkeySecret.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import { RepeatPassword } from '#security/backup/RepeatPassword.tsx'
import { useCopyNotice } from '#security/passkeys/useCopyNotice.ts'

import { pairCode } from './core/pairQr.ts'
import { PairCode, PairFingerprint } from './PairProof.tsx'
import { usePairT } from './texts.ts'
import { usePairing } from './usePairing.ts'

interface Leavable {
  onBack: () => void
}

export function PairNewDevice({ onBack }: Leavable) {
  return (
    <PageShell narrow>
      <Pairing onBack={onBack} />
    </PageShell>
  )
}

function Pairing({ onBack }: Leavable) {
  const t = usePairT()
  const { stage, confirm, refuse, finish } = usePairing()
  switch (stage.at) {
    case 'starting':
      return null
    case 'waiting':
      return <Waiting qr={stage.qr} onBack={onBack} />
    case 'arrived':
      return (
        <>
          <Title text={t('pair.matchQ')}>{t('pair.arrived')}</Title>
          <PairFingerprint address={stage.offer.address} words={stage.offer.fingerprint} />
          <Footer>
            <ConfirmButton about={[stage.offer]} onClick={confirm}>
              {t('pair.yesMatch')}
            </ConfirmButton>
            <BigButton variant="ghost" onClick={refuse}>
              {t('pair.noDifferent')}
            </BigButton>
            <Back onBack={onBack} />
          </Footer>
        </>
      )
    case 'received':
      return <Finishing finish={finish} onBack={onBack} />
    case 'refused':
    case 'conflict':
      return (
        <>
          <Title>{t('pair.nothingRestored')}</Title>
          <Notice tone="bad">{t(`pair.${stage.at}`)}</Notice>
          <Footer>
            <BigButton onClick={onBack}>{t('pair.startOver')}</BigButton>
          </Footer>
        </>
      )
  }
}

function Waiting({ qr, onBack }: Leavable & { qr: string }) {
  const t = usePairT()
  const [copied, setCopied] = useState(false)
  return (
    <>
      <Title text={renderRichText(t('pair.instruct'), { b: (words) => <b>{words}</b> })}>
        {t('pair.title')}
      </Title>
      <QrCode text={qr} label={t('pair.qrAlt')} paper dense />
      <div className="z-stack">
        <PairCode code={pairCode(qr)} />
        <p className="z-note">{t('pair.bothShow')}</p>
        <Notice tone="wait">{t('pair.waiting')}</Notice>
      </div>
      <Footer>
        <BigButton
          variant="ghost"
          icon={copied ? 'check' : 'copy'}
          onClick={() => void copySecretText(qr, t('pair.copiedToast')).then(setCopied)}
        >
          {t(copied ? 'pair.copied' : 'pair.copyInstead')}
        </BigButton>
        <Back onBack={onBack} />
      </Footer>
    </>
  )
}

function Finishing({ finish, onBack }: Leavable & { finish: (password?: string) => Promise<void> }) {
  const t = usePairT()
  const { withIt } = useBiometricWords()
  const copyNotice = useCopyNotice()
  const [withPasskey, setWithPasskey] = useState(passkeySupported)
  const [password, setPassword] = useState('')
  const [repeat, setRepeat] = useState('')
  const [failure, setFailure] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setFailure(undefined),
    onError: (error) => {
      if (error instanceof Error && isPrfUnavailable(error.cause)) setWithPasskey(false)
      setFailure(humanizeError(error))
    },
  })
  const min = MIN_PASSWORD_LENGTH
  const isStrong = isStrongPassword(password)
  const submit = () =>
    isStrong ? void run(() => finish(password)) : setFailure(t('pair.err.weakPw', { min }))
  return (
    <>
      <Title text={withPasskey && t('pair.finishNote')}>{t('pair.received')}</Title>
      {!withPasskey && (
        <>
          <PasswordField
            autoFocus
            managed="new-password"
            label={t('pair.choosePw', { min })}
            value={password}
            onChange={setPassword}
            note={<StrengthMeter strength={passwordStrength(password)} />}
          />
          <RepeatPassword
            of={password}
            value={repeat}
            onChange={setRepeat}
            onEnter={repeat === password ? submit : undefined}
          />
        </>
      )}
      {withPasskey && copyNotice && <p className="z-note">{copyNotice}</p>}
      {failure && <Notice tone="bad">{failure}</Notice>}
      <Footer note={!withPasskey && newPasswordNote(password)}>
        {withPasskey ? (
          <>
            <ConfirmButton about={[]} icon="touch" busy={busy} onClick={() => void run(() => finish())}>
              {busy ? t('pair.oneMoment') : t('pair.finishWith', { withIt })}
            </ConfirmButton>
            <BigButton variant="ghost" disabled={busy} onClick={() => setWithPasskey(false)}>
              {t('pair.usePw')}
            </BigButton>
          </>
        ) : (
          <BigButton busy={busy} disabled={!isStrong || repeat !== password} onClick={submit}>
            {t(busy ? 'pair.oneMoment' : 'pair.finish')}
          </BigButton>
        )}
        <Back onBack={onBack} disabled={busy} />
      </Footer>
    </>
  )
}

function Back({ onBack, disabled = false }: Leavable & { disabled?: boolean }) {
  const t = usePairT()
  return (
    <BigButton variant="plain" disabled={disabled} onClick={onBack}>
      {t('pair.back')}
    </BigButton>
  )
}
