import { sha256 } from '@noble/hashes/sha2.js'
import { vi } from 'vitest'

import { concatBytes } from '#lib/bytes/concatBytes.ts'

export interface FakePasskeyAbilities {
  /** "late": not yet while the passkey is made. */
  prf?: boolean | 'late'
  largeBlob?: boolean
}

interface Asked {
  userVerification: string | undefined
  attachment: string | undefined
  largeBlob: unknown
}

/**
 * A device whose passkeys answer as the standard says, until the test ends. `asked` is every prompt that a person would
 * have seen.
 */
export function fakePasskeys({ prf = true, largeBlob = false }: FakePasskeyAbilities = {}) {
  const asked: Asked[] = []
  const removed: unknown[] = []
  const blobs = new Map<string, BufferSource>()
  let last = 0

  const prfOf = (id: Uint8Array, salt: BufferSource | undefined) => ({
    first: sha256(concatBytes(id, salt as Uint8Array)),
  })
  const credential = (id: Uint8Array, results: AuthenticationExtensionsClientOutputs) => ({
    type: 'public-key',
    rawId: id.slice().buffer,
    response: { getTransports: () => ['internal'] },
    getClientExtensionResults: () => results,
  })

  const credentials = {
    create: async ({ publicKey }: CredentialCreationOptions) => {
      const { authenticatorSelection, extensions } = publicKey ?? {}
      asked.push({
        userVerification: authenticatorSelection?.userVerification,
        attachment: authenticatorSelection?.authenticatorAttachment,
        largeBlob: extensions?.largeBlob,
      })
      const id = Uint8Array.of((last += 1))
      return credential(id, {
        prf: {
          enabled: prf !== false,
          ...(prf === true && { results: prfOf(id, extensions?.prf?.eval?.first) }),
        },
        ...(extensions?.largeBlob && { largeBlob: { supported: largeBlob } }),
      })
    },
    get: async ({ publicKey }: CredentialRequestOptions) => {
      const { allowCredentials, extensions, userVerification } = publicKey ?? {}
      asked.push({ userVerification, attachment: undefined, largeBlob: extensions?.largeBlob })
      const id = new Uint8Array((allowCredentials?.[0]?.id as Uint8Array | undefined) ?? [last])
      const { write, read } = extensions?.largeBlob ?? {}
      if (write) blobs.set(String(id), write)
      const blob = read ? blobs.get(String(id)) : undefined
      return credential(id, {
        ...(prf && extensions?.prf && { prf: { results: prfOf(id, extensions.prf.eval?.first) } }),
        largeBlob: { ...(write && { written: true }), ...(blob && { blob: blob as ArrayBuffer }) },
      })
    },
  }
  vi.stubGlobal('navigator', { credentials })
  vi.stubGlobal('location', { hostname: 'zelvar.test' })
  vi.stubGlobal('PublicKeyCredential', {
    getClientCapabilities: async () => ({ 'extension:prf': prf !== false, 'extension:largeBlob': largeBlob }),
    signalAllAcceptedCredentials: async (accepted: unknown) => void removed.push(accepted),
  })
  return { asked, removed, blobs, credentials }
}
