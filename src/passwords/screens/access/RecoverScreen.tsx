/*
 * Collects what a recovery needs, which is the kit text, one second part, a vault number and a new
 * way to unlock, and passes it to the controller in a single call. The kit can be pasted or read
 * from a file; both end up in the same field. Checks that need no search run first in submit, and
 * their errors show in the same line as those of the recovery itself. Cancelling during a search
 * locks the controller before going back.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { FileField } from '#app/ui/FileField.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { More } from '#app/ui/More.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

import { useAccessT } from './texts.ts'
import { PinPair, UnlockMethodRows } from './UnlockChoiceFields.tsx'
import { useUnlockChoice } from './useUnlockChoice.ts'
import { useUntilLock } from './useUntilLock.ts'

/**
 * The keys phrase and walletPhrase have to match the values of second, because submit looks up the
 * typed text with typed[second].
 */
const BLANK = { kitText: '', phrase: '', walletPhrase: '' }

/**
 * The replacing flag only adds the warning; the recovery call is the same with or without it.
 */
export function RecoverScreen({ replacing, onCancel }: { replacing: boolean; onCancel: () => void }) {
  const { controller, platform } = useKovra()
  const { wallet } = platform
  const t = useAccessT()
  const common = useCommonT()
  const task = useTask()
  const choice = useUnlockChoice()
  const [typed, type] = useUntilLock(BLANK)
  // Without a wallet on the platform its row is not offered, so the choice must not start there.
  const [second, setSecond] = useState<'wallet' | 'phrase' | 'walletPhrase'>(wallet ? 'wallet' : 'phrase')
  // Kept as text so the field can be emptied while typing. Only digits get in, and submit converts
  // them: '012' becomes 12, and an empty field becomes 0, the same as the starting value.
  const [vault, setVault] = useState('0')

  // Reading runs as a task, so a file that can't be read ends in the error line. A dialog closed
  // without a file changes nothing.
  const openKit = (file: File | undefined) =>
    file && task.run(async () => type({ kitText: await file.text() }))
  // Stops at the first fault, in the order unlock choice, kit, second part, so the controller is
  // not called with a blank kit or a blank phrase.
  const submit = () => {
    const { kitText } = typed
    if (choice.fault) return task.setError(choice.fault)
    if (!kitText.trim()) return task.setError(t('recover.noKit'))
    if (second !== 'wallet' && !typed[second].trim()) return task.setError(t(`recover.no.${second}`))
    // Only the chosen part is sent. With 'phrase' chosen this gives { phrase: '…' }, and text left
    // in the walletPhrase field stays out of the request.
    const part = second === 'wallet' ? { useWallet: true } : { [second]: typed[second] }
    task.run(
      () => controller.recover({ kitText, vault: Number(vault), ...part, ...choice.request }),
      (error) => {
        // Only walletPhrase has to be typed again after a failure; the kit and the phrase stay for
        // another try.
        type({ walletPhrase: '' })
        return kovraErrorText(error)
      },
    )
  }
  const leave = () => {
    // A recovery that is still searching must not replace this device's vault afterwards.
    if (task.busy) controller.lock()
    // In LockedSide this returns to the home route: the unlock screen if a vault is locked, the
    // welcome screen otherwise.
    onCancel()
  }
  return (
    <>
      <Heading text={t('recover.text')}>{t('recover.title')}</Heading>
      {replacing && (
        <Banner kind="warn" title={t('recover.replaces')}>
          {t('recover.replaces.text')}
        </Banner>
      )}
      <div className="z-group">
        <TextArea
          label={t('recover.kit')}
          note={t('recover.kit.hint')}
          rows={4}
          code
          purpose="secret"
          value={typed.kitText}
          onChange={(kitText) => type({ kitText })}
        />
        <FileField
          label={t('recover.open')}
          hideLabel
          choose={t('recover.open')}
          accept=".txt,text/plain"
          file={undefined}
          onChange={openKit}
        />
      </div>
      <Section title={t('recover.second')}>
        <RadioRows
          label={t('recover.second')}
          rows={[
            ...(wallet
              ? [{ id: 'wallet', name: t('recover.wallet'), note: localizeKovraText(wallet.label) } as const]
              : []),
            { id: 'phrase', name: t('recover.phrase') },
            { id: 'walletPhrase', name: t('recover.walletPhrase'), note: t('recover.walletPhrase.note') },
          ]}
          chosen={second}
          onChoose={setSecond}
        />
      </Section>
      {second === 'phrase' && (
        <TextArea
          label={t('recover.phrase.field')}
          code
          purpose="secret"
          value={typed.phrase}
          onChange={(phrase) => type({ phrase })}
        />
      )}
      {second === 'walletPhrase' && (
        <TextField
          label={t('recover.walletPhrase.field')}
          note={t('recover.walletPhrase.hint')}
          code
          covered
          purpose="secret"
          value={typed.walletPhrase}
          onChange={(walletPhrase) => type({ walletPhrase })}
        />
      )}
      <More title={t('recover.more')}>
        <TextField
          label={t('recover.number')}
          note={t('recover.number.hint')}
          inputMode="numeric"
          value={vault}
          onChange={(text) => setVault(text.replace(/\D/g, ''))}
        />
      </More>
      <UnlockMethodRows choice={choice} />
      <PinPair choice={choice} />
      <ErrorLine error={task.error} />
      <Footer>
        <BigButton type="submit" busy={task.busy} onClick={submit}>
          {t(task.busy ? 'recover.searching' : 'recover.do')}
        </BigButton>
        <BigButton variant="plain" onClick={leave}>
          {common('act.cancel')}
        </BigButton>
      </Footer>
    </>
  )
}
