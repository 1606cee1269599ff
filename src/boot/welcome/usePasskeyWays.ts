import { useRef, useState } from 'react'

import { errorSentence } from '#app/i18n/errorSentence.ts'
import { biometricWords } from '#app/session/platform/biometricWords.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import { UserError } from '#lib/UserError.ts'
import type { PasskeySignIn } from '#security/passkeys/signInWithPasskey.ts'

import { useWelcomeT } from './texts.ts'

/** A wallet that a passkey makes. It stands once its words are confirmed. */
export interface PasskeyWallet {
  words: readonly string[]
  password: string
  /** For its first backup. Whoever takes it wipes it. */
  secret: Uint8Array
  credentialId: string
}

/** Long enough to be read after the wallet has taken over the screen. */
const NOTICE_MS = 15_000

export function usePasskeyWays(onMade: (wallet: PasskeyWallet) => void) {
  const t = useWelcomeT()
  const { stageImport, finishCreate, restorePasskeyBackup, clearError } = useWalletStore()
  const [error, setError] = useState<string>()
  /** Needs a word of the person first: the backup's own password, or that this wallet is the one they meant. */
  const [question, setQuestion] = useState<PasskeySignIn>()
  const fallback = useRef('')
  /** The button that was pressed last, which wears the mark of the work. */
  const [pressed, setPressed] = useState<'create' | 'signIn' | 'answer' | 'ownWallet'>()
  const { busy, run } = useRun({
    onStart: () => {
      clearError()
      setError(undefined)
    },
    onError: (reason) => {
      const wrongPassword = reason instanceof Error && /could not open/i.test(reason.message)
      if (wrongPassword) setError(t('err.wrongRestorePw'))
      else void errorSentence(reason, fallback.current).then(setError)
    },
  })
  const start = (by: typeof pressed, work: () => Promise<void>, otherwise: string) => {
    setPressed(by)
    fallback.current = otherwise
    void run(work)
  }

  const open = async (found: PasskeySignIn, restorePassword = '') => {
    const { rememberPasskeyAccount } = await import('#keyring/client/passkeys/passkeyAccount.ts')
    const { credentialId, password } = found
    if (found.kind === 'derived') {
      const { mnemonic, secret } = found
      await stageImport(mnemonic)
      await rememberPasskeyAccount(credentialId, password)
      if (secret) return onMade({ words: mnemonic.split(' '), password, secret, credentialId })
      await finishCreate(password)
      if (found.backupCheckFailed) toast(t('err.backupCheck', biometricWords()), 'alert', NOTICE_MS)
      return
    }
    const { openBackup } = await import('#security/passkeys/signInWithPasskey.ts')
    const { sealed, key } = await openBackup(found, restorePassword)
    // Fetched before: from the moment that the wallet is open, it may differ from its backup.
    const { noteKnownBackup } = await import('#security/passkeys/knownBackups.ts')
    const { markWallet, recordPasskeyBackup } = await import('#security/passkeys/passkeyBackupList.ts')
    await rememberPasskeyAccount(credentialId, password)
    await restorePasskeyBackup(sealed, key, found.aad, password)
    // Without these notes, settings offer a backup that is there already.
    const mark = await markWallet().catch(() => undefined)
    await noteKnownBackup(found.sealed).catch(() => undefined)
    if (mark)
      await recordPasskeyBackup(found.owner, credentialId, found.needsPassword, mark).catch(() => undefined)
  }

  const signIn = (by: typeof pressed, ownWalletOf?: string) =>
    start(
      by,
      async () => {
        const { signInWithPasskey } = await import('#security/passkeys/signInWithPasskey.ts')
        const found = await signInWithPasskey(ownWalletOf).catch((error: unknown) => {
          // Browsers don't say whether there was no passkey or the person turned the check down.
          const isUnused = error instanceof Error && error.name === 'NotAllowedError'
          throw isUnused ? new UserError(t('err.missingPasskey'), { cause: error }) : error
        })
        const isAsked =
          found.kind === 'backup'
            ? found.needsPassword
            : !found.secret && (found.looksEmpty || found.backupCheckFailed)
        if (isAsked) setQuestion(found)
        else await open(found)
      },
      t('err.noPasskey'),
    )

  return {
    doing: busy ? pressed : undefined,
    error,
    question,
    create: () =>
      start(
        'create',
        async () => {
          const { createPasskeyAccount } = await import('#keyring/client/passkeys/passkeyAccount.ts')
          const { mnemonic, ...passkey } = await createPasskeyAccount()
          await stageImport(mnemonic)
          onMade({ words: mnemonic.split(' '), ...passkey })
        },
        t('err.createPasskey'),
      ),
    signIn: () => signIn('signIn'),
    /** When signing in gave no wallet. */
    signInAgain: error !== undefined && pressed === 'signIn' ? () => signIn('signIn') : undefined,
    /** For whoever has lost the backup's own password. */
    openWithoutBackup: () => signIn('ownWallet', question?.credentialId),
    answer: (restorePassword?: string) => {
      if (question) start('answer', () => open(question, restorePassword), t('err.noPasskey'))
    },
    cancel: () => {
      setError(undefined)
      setQuestion(undefined)
    },
  }
}
