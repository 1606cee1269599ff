/*
 * Checks the family table for duplicate names, then calls each declared method through a client
 * whose confirmation always fails, to see which ones still reach the worker.
 */
import { expect, test } from 'vitest'

import { keyringOver } from '#keyring/client/keyringOver.ts'

import { families } from './families.ts'
import type { Access } from './Family.ts'

const declared = Object.values(families).flatMap((family) =>
  Object.entries(family).map(([method, [access]]): [string, Access] => [method, access]),
)

test('no method is declared by two families', () => {
  const names = declared.map(([method]) => method)
  // Keeps every repeat after the first: a, b, a would leave a.
  expect(names.filter((name, at) => names.indexOf(name) !== at)).toEqual([])
})

test('without the confirmation only open methods reach the worker, and no undeclared one', async () => {
  const reached: string[] = []
  // Stands in for the worker: it records the method and answers at once, so open calls settle.
  const keyring = keyringOver(({ reply }) => ({ id, method }) => {
    reached.push(method)
    reply({ id, ok: true })
  })
  keyring.guardSigning(() => Promise.reject(new Error('Not confirmed')))
  const methods = [...declared.map(([method]) => method), 'undeclared']
  await Promise.allSettled(
    methods.map((method) => (Reflect.get(keyring, method) as () => Promise<unknown>)()),
  )
  expect(reached).toEqual(declared.filter(([, access]) => access === 'open').map(([method]) => method))
  // Goes by name alone, so it also catches a signing method that was declared open.
  expect(reached.filter((method) => /^(sign|send|reveal|export)|^sealPortable$/.test(method))).toEqual([])
})
