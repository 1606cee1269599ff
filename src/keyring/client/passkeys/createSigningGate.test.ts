import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { BiometricUnavailableError, createSigningGate } from './createSigningGate.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000

/** A gate over settings and a passkey that the test can change, and how often the person was asked. */
function open({ biometricSign = true, credential = 'id' as string | null } = {}) {
  const settings = { loaded: true, biometricSign, load: async () => undefined as void }
  const person = { asked: 0, refuses: false }
  const gate = createSigningGate(
    () => settings,
    async () => ({
      credential: async () => credential,
      check: async () => {
        person.asked += 1
        if (person.refuses) throw new Error('NotAllowedError')
      },
    }),
  )
  return { ...gate, settings, person }
}

test('one check holds for five minutes, and a lock ends it', async () => {
  const gate = open()
  await gate.biometricSigningGate()
  vi.advanceTimersByTime(5 * MINUTE - 1)
  await gate.biometricSigningGate()
  expect(gate.person.asked).toBe(1)
  expect(gate.biometricSignoffDue()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(gate.biometricSignoffDue()).toBe(true)
  await gate.biometricSigningGate()
  gate.clearBiometricSignoff()
  await gate.biometricSigningGate()
  expect(gate.person.asked).toBe(3)
  gate.clearBiometricSignoff()
  gate.markBiometricSignoff()
  await gate.biometricSigningGate()
  expect(gate.person.asked).toBe(3)
})

test('nobody is asked who didn’t want it', async () => {
  const gate = open({ biometricSign: false, credential: null })
  await gate.biometricSigningGate()
  expect(gate.person.asked).toBe(0)
})

test('a refusal, a missing passkey and settings that can’t be read all keep the gate shut', async () => {
  const gate = open()
  gate.person.refuses = true
  await expect(gate.biometricSigningGate()).rejects.toThrow('cancelled or failed, so nothing was signed')
  gate.person.refuses = false
  await gate.biometricSigningGate()
  expect(gate.person.asked).toBe(2)

  await expect(open({ credential: null }).biometricSigningGate()).rejects.toThrow(BiometricUnavailableError)

  const unread = open({ biometricSign: false })
  unread.settings.loaded = false
  unread.settings.load = () => Promise.reject(new Error('no storage'))
  await expect(unread.biometricSigningGate()).rejects.toThrow("couldn't read your security settings")
  unread.settings.load = async () => {
    unread.settings.loaded = true
  }
  await unread.biometricSigningGate()
})
