/*
 * Runs the passkey routes into a wallet and reports their progress, error and doubtful result to
 * the screen. Creating stages the new phrase and hands it to the caller, whereas signing in
 * finishes the wallet here, unless it looks empty and the person must decide first. Work goes
 * through one shared runner, which clears old errors at the start.
 */
import { useRef, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { PasskeySignIn } from '#security/passkeys/signInWithPasskey.ts'

import { errorSentence } from '#app/boot/errorSentence.ts'
import { useWelcomeT } from './texts.ts'

/** A wallet that a new passkey has made. It stands once its words are confirmed. */
export interface PasskeyWallet {
  words: readonly string[]
  password: string
}

/** Making a wallet from a passkey, and coming back to one. */
export function usePasskeyWays(onMade: (wallet: PasskeyWallet) => void) {
  const t = useWelcomeT()
  const { stageImport, finishCreate, clearError } = useWalletStore()
  const [error, setError] = useState<string>()
  /** An empty wallet, which perhaps isn't the one that the person meant. */
  const [doubtful, setDoubtful] = useState<PasskeySignIn>()
  // A ref, because onError needs the sentence of the latest start and changing it needn't cause a
  // render.
  const fallback = useRef('')
  const { busy, run } = useRun({
    onStart: () => {
      clearError()
      setError(undefined)
    },
    onError: (reason) => void errorSentence(reason, fallback.current).then(setError),
  })
  const start = (work: () => Promise<void>, otherwise: string) => {
    fallback.current = otherwise
    void run(work)
  }

  // The order matters: the phrase is staged before finishCreate, and a failure to remember the
  // passkey stops the wallet from being finished.
  const open = async ({ mnemonic, password, credentialId }: PasskeySignIn) => {
    await stageImport(mnemonic)
    const { rememberPasskey } = await import('#keyring/client/passkeys/passkeyAccount.ts')
    await rememberPasskey(credentialId, password)
    await finishCreate(password)
  }

  return {
    busy,
    error,
    doubtful,
    create: () =>
      start(async () => {
        const { createPasskeyAccount } = await import('#keyring/client/passkeys/passkeyAccount.ts')
        const { mnemonic, password } = await createPasskeyAccount()
        await stageImport(mnemonic)
        // The password goes along with the words because finishCreate hasn't run yet.
        onMade({ words: mnemonic.split(' '), password })
      }, t('err.createPasskey')),
    signIn: () =>
      start(async () => {
        const { signInWithPasskey } = await import('#security/passkeys/signInWithPasskey.ts')
        const found = await signInWithPasskey()
        // Nothing is staged or remembered for a doubtful wallet until openDoubtful is called.
        if (found.looksEmpty) setDoubtful(found)
        else await open(found)
      }, t('err.noPasskey')),
    openDoubtful: () => {
      // The doubtful wallet stays set if opening fails, so the person can try again.
      if (doubtful) start(() => open(doubtful), t('err.noPasskey'))
    },
    forgetDoubtful: () => {
      setError(undefined)
      setDoubtful(undefined)
    },
  }
}
