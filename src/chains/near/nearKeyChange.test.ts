import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { orThrow } from '#lib/outcome.ts'

import { nearKeyNextStep, nearQuantumOnly, waitForNearKey } from './nearKeyChange.ts'
import { nearKeyStatus, nearWalletKeys } from './nearKeys.ts'
import { sendNearActions } from './sendNearActions.ts'

test('an account gets its quantum-safe key, then loses the classic one, and lists say so', async () => {
  const { world, account, payer } = await phraseWallet()
  await world.fund('near', account.nearAddress, '5')
  const { classic, classicStr, quantum, quantumStr } = await nearWalletKeys(payer)
  const nextStep = async () => nearKeyNextStep(await nearKeyStatus(payer))
  const change = { ...payer, receiverId: account.nearAddress }

  expect(await nextStep()).toBe('add-quantum')
  expect(await waitForNearKey(payer, quantumStr, true, 50)).toBe(false)
  const added = { kind: 'addKey', publicKey: quantum, nonce: 0n, permission: 'fullAccess' } as const
  orThrow(await sendNearActions({ ...change, actions: [added] }))
  expect(await waitForNearKey(payer, quantumStr, true)).toBe(true)

  expect(await nextStep()).toBe('remove-classic')
  expect(await nearQuantumOnly(payer)).toBe(false)
  const removed = { kind: 'deleteKey', publicKey: classic } as const
  orThrow(await sendNearActions({ ...change, key: 'quantum', actions: [removed] }))
  expect(await waitForNearKey(payer, classicStr, false)).toBe(true)
  expect(await nextStep()).toBeUndefined()
  expect(await nearQuantumOnly(payer)).toBe(true)
})
