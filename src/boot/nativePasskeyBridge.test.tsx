import { afterEach, beforeEach, expect, test } from 'vitest'

import { createPasskeyWithPrfOutput, getPasskeyPrfOutput } from '#keyring/client/passkeys/passkeyPrf.ts'

import { installNativePasskeyBridge } from './nativePasskeyBridge.ts'

/** What the phone's plugin is asked, and what it answers. */
const asked: { method: string; request: Record<string, unknown> }[] = []
let answer: (method: string) => unknown
const own = { create: () => Promise.resolve(null), get: () => Promise.resolve(null) }

beforeEach(() => {
  Object.defineProperty(navigator, 'credentials', { value: own, configurable: true })
  Object.assign(globalThis, {
    Capacitor: {
      isNativePlatform: () => true,
      getPlatform: () => 'android',
      nativePromise: async (_: string, method: string, { requestJson }: { requestJson?: string }) => {
        if (method === 'isAvailable') return { available: true }
        asked.push({ method, request: JSON.parse(requestJson ?? '') as Record<string, unknown> })
        return { responseJson: JSON.stringify(answer(method)) }
      },
    },
  })
})
afterEach(() => {
  for (const name of ['Capacitor', 'PublicKeyCredential']) Reflect.deleteProperty(globalThis, name)
  Reflect.deleteProperty(navigator, 'credentials')
})

const SECRET = 'AQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQE' // 32 times 1
const passkey = (prf: object) => ({ id: 'AAEC', rawId: 'AAEC', clientExtensionResults: { prf } })

test('in the Android app the plugin makes and asks the passkeys', async () => {
  expect(await installNativePasskeyBridge()).toBe(true)
  expect(await installNativePasskeyBridge()).toBe(false)

  answer = () => passkey({ enabled: true, results: { first: SECRET } })
  const owner = { rp: { id: 'zelvar.test', name: 'ZELVAR' }, user: { name: 'zelvar', displayName: 'Z' } }
  const made = await createPasskeyWithPrfOutput({ ...owner, prfSalt: new Uint8Array(32).fill(255) })
  expect(made).toMatchObject({ credentialId: 'AAEC', prfOutput: new Uint8Array(32).fill(1) })
  expect(asked[0]).toMatchObject({
    method: 'create',
    request: {
      rp: owner.rp,
      attestation: 'none',
      extensions: { prf: { eval: { first: '_'.repeat(42) + '8' } } },
    },
  })

  await getPasskeyPrfOutput({ rpId: 'zelvar.test', credential: made })
  expect(asked[1]).toMatchObject({
    method: 'get',
    request: { rpId: 'zelvar.test', allowCredentials: [{ type: 'public-key', id: 'AAEC' }] },
  })

  answer = () => {
    throw Object.assign(new Error('The person said no'), { code: 'NotAllowedError' })
  }
  await expect(getPasskeyPrfOutput({ rpId: 'zelvar.test' })).rejects.toMatchObject({
    cause: { name: 'NotAllowedError', message: 'The person said no' },
  })
})
