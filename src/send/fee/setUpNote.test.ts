import 'fake-indexeddb/auto'

import { parseEther } from 'viem'
import { expect, test } from 'vitest'

import { delegateForGasless } from '#chains/sponsor/delegation.ts'
import { sponsoredWorld } from '#chains/sponsor/testing/sponsoredWorld.ts'

import { setUpNote } from './setUpNote.ts'

const { newPayer } = sponsoredWorld()

test.each([
  ['with MON is told what the set-up holds back', '50', 0n, false, /keep 10 MON/],
  ['without MON has nothing to lose', '0', 0n, false, /^$/],
  ['that is set up knows it', '50', 0n, true, /^$/],
  ['that will pay the fee itself isn’t set up', '5', parseEther('4'), false, /^$/],
])('an account %s', async (_, mon, paid, isSetUp, note) => {
  const { payer, address } = await newPayer(mon)
  if (isSetUp) await delegateForGasless(payer)
  expect((await setUpNote(address, paid)) ?? '').toMatch(note)
})
