// A host with everything that the wallet's own platform lacks: passkeys, a PIN, Android's autofill.

import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { randomBytes } from '@noble/hashes/utils.js'

import type { AutofillSave } from '#app/session/platform/kovraAutofill.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { listenTo } from '#lib/listenTo.ts'
import { prfInput } from '#passwords/core/slots/passkeySlot.ts'
import { seedKeyFromWalletPhrase } from '#passwords/core/slots/recoverySeedKey.ts'
import { UnlockCancelledError } from '#passwords/session/errors.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'

export const WALLET_PHRASE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
export const PIN = '204816'

export interface TestHost {
  readonly needsPin?: boolean
  readonly hasWallet?: boolean
  readonly hasAndroid?: boolean
  /** The credential ids in the authenticator. Two platforms with the same list have synced passkeys. */
  readonly credentials?: Uint8Array[]
  readonly overrides?: Partial<KovraPlatform>
}

export function testPlatform({
  needsPin = false,
  hasWallet,
  hasAndroid,
  credentials,
  overrides,
}: TestHost = {}) {
  const stored = new Map<string, string>()
  const files = new Map<string, string>()
  const copied: [text: string, clearAfterMs: number | undefined][] = []
  const autofillIndexes: (readonly object[])[] = []
  /** Every secret that passed between platform and controller, which must all end up wiped. */
  const secrets: Uint8Array[] = []
  const lockListeners = new Set<() => void>()
  const captures: AutofillSave[] = []
  const captureListeners = new Set<() => void>()
  let kept: { seed: Uint8Array; pin: string | undefined } | undefined

  const noted = (secret: Uint8Array) => (secrets.push(secret), secret)
  const outputsOf = (credentialId: Uint8Array) => ({
    credentialId,
    wrap: noted(hmac(sha256, credentialId, prfInput('wrap'))),
    locate: noted(hmac(sha256, credentialId, prfInput('locate'))),
  })

  const platform: KovraPlatform = {
    shell: 'desktop',
    version: '0.1.1',
    storage: {
      get: async (name) => stored.get(name),
      set: async (name, text) => void stored.set(name, text),
      del: async (name) => void stored.delete(name),
    },
    deviceKey: {
      protection: 'This test',
      needsPin,
      load: async (pin) => {
        if (kept && kept.pin !== pin) throw new UnlockCancelledError("that PIN isn't right")
        return kept && noted(kept.seed.slice())
      },
      save: async (seed, pin) => void (kept = { seed: noted(seed).slice(), pin }),
      clear: async () => (kept = undefined),
    },
    ...(hasWallet && {
      wallet: {
        label: 'ZELVAR wallet · Main',
        recoverySeedKey: async (vault) => noted(await seedKeyFromWalletPhrase(WALLET_PHRASE, vault)),
      },
    }),
    ...(credentials && {
      passkeys: {
        supported: async () => true,
        create: async () => {
          const id = randomBytes(16)
          credentials.push(id)
          return outputsOf(id)
        },
        evaluate: async (wanted) => {
          const id = credentials.findLast((one) => !wanted || equalBytes(one, wanted))
          if (!id) throw new DOMException('No such passkey.', 'NotAllowedError')
          return outputsOf(id)
        },
      },
    }),
    ...(hasAndroid && { android: android(autofillIndexes, captures, captureListeners) }),
    copy: async (text, clearAfterMs) => copied.push([text, clearAfterMs]) > 0 && clearAfterMs !== undefined,
    openUrl: () => undefined,
    saveFile: async (name, text) => Boolean(files.set(name, text)),
    rpcUrl: 'http://localhost/x/monad-1',
    relayUrl: 'http://localhost/x/kovra-relay',
    defaultAutoLockMs: 300_000,
    onExternalLock: (listener) => listenTo(lockListeners, listener),
    ...overrides,
  }
  return {
    platform,
    stored,
    files,
    copied,
    autofillIndexes,
    secrets,
    lockHost: () => lockListeners.forEach((listener) => listener()),
    capture: (save: AutofillSave) => {
      captures.push(save)
      captureListeners.forEach((listener) => listener())
    },
  }
}

function android(
  indexes: (readonly object[])[],
  captures: AutofillSave[],
  listeners: Set<() => void>,
): NonNullable<KovraPlatform['android']> {
  const keystore = {
    available: true,
    biometric: true,
    deviceCredential: true,
    strongBox: false,
    hasKey: true,
  }
  return {
    setAutofillIndex: async (entries) => (indexes.push(entries), entries.length),
    clearAutofillIndex: async () => indexes.push([]),
    openAutofillSettings: async () => undefined,
    autofillStatus: async () => ({ supported: true, enabled: true, hasIndex: indexes.length > 0 }),
    // The phone keeps what nobody has taken.
    onAutofillSave: (keep) => {
      const take = () => captures.splice(0).forEach(keep)
      queueMicrotask(take)
      return listenTo(listeners, take)
    },
    keystoreStatus: async () => ({ ...keystore, reason: null }),
  }
}
