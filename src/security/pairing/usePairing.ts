/*
 * Runs the new device's side of a pairing for as long as the component is mounted. `watchPairing`
 * makes the keys, shows the QR code and polls the bucket; a single offer moves the stage to
 * "arrived", and `confirm` to "received". `finish` looks once more before it restores the wallet,
 * and `refuse`, a conflict or unmounting ends the watch.
 */
import { useEffect, useRef, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { createPasskeyAccount } from '#keyring/client/passkeys/passkeyAccount.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { poll } from '#lib/poll.ts'
import { copyForPasskey } from '#security/passkeys/passkeyBackups.ts'

import { newPairSession, wipePairSession } from './pairEnvelope.ts'
import { type PairOffer, scanPairBucket } from './scanPairBucket.ts'

const PAIR_POLL_MS = 3000

type Stage =
  | { at: 'starting' }
  | { at: 'waiting'; qr: string }
  | { at: 'arrived' | 'received'; offer: PairOffer }
  | { at: 'refused' | 'conflict' }

interface Watch {
  /** The one wallet that has arrived. A second one ends the pairing. */
  look: () => Promise<PairOffer | undefined>
  end: () => void
}

/** The pairing's keys are wiped however it ends. */
export function usePairing() {
  const restore = useWalletStore((wallet) => wallet.restorePasskeyBackup)
  const [stage, setStage] = useState<Stage>({ at: 'starting' })
  const watch = useRef<Watch>(undefined)
  useEffect(() => {
    watch.current = watchPairing(setStage)
    return watch.current.end
  }, [])

  /** Without a password, a new passkey locks the wallet. */
  const finish = async (password?: string) => {
    // A wallet that came after the person's yes is a conflict, too.
    const offer = await watch.current?.look()
    // Nothing is restored if the watch has ended, the bucket is crowded or a second offer has
    // turned up.
    if (!offer) return
    const { sealed, key, aad } = offer
    if (password !== undefined) await restore(sealed, key, aad, password)
    else {
      const { secret, credentialId, password: derived } = await createPasskeyAccount()
      try {
        await restore(sealed, key, aad, derived)
      } catch (error) {
        wipe(secret)
        throw error
      }
      // Not awaited, so the pairing can end while the copy is still being made. The secret has to
      // outlive it, hence the wipe once it settles.
      void copyForPasskey(secret, credentialId, derived).finally(() => wipe(secret))
    }
    // Reached only after a successful restore. If that throws, the watch goes on and `finish` can
    // be called again.
    watch.current?.end()
  }
  return {
    stage,
    finish,
    confirm: () => setStage((now) => (now.at === 'arrived' ? { ...now, at: 'received' } : now)),
    refuse: () => {
      watch.current?.end()
      setStage({ at: 'refused' })
    },
  }
}

function watchPairing(show: (change: (now: Stage) => Stage) => void): Watch {
  const session = newPairSession()
  let ended = false
  const end = () => {
    ended = true
    stop()
    wipePairSession(session)
  }
  const look = async () => {
    const offers = await scanPairBucket(session, keyring)
    // A scan may still be under way when the pairing ends; its result must not replace the final
    // stage.
    if (ended) return undefined
    if (offers === 'crowded' || offers.length > 1) {
      end()
      show(() => ({ at: 'conflict' }))
      return undefined
    }
    const [offer] = offers
    // Only "waiting" changes, so a later poll can't take "received" back to "arrived".
    if (offer) show((now) => (now.at === 'waiting' ? { at: 'arrived', offer } : now))
    return offer
  }
  show(() => ({ at: 'waiting', qr: session.qr }))
  // A failed scan is dropped here and the next poll tries again. `finish` calls `look` directly
  // and does get the error.
  const stop = poll(() => look().catch(() => undefined), { everyMs: PAIR_POLL_MS })
  return { look, end }
}
