import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { claimMailHandle } from '#messaging/identity/mailIdentity.ts'
import { mailContactCard } from '#messaging/identity/mailContactCard.ts'
import { twoWallets } from '#messaging/testing/twoWallets.ts'

import { recipientOf } from './recipientOf.ts'

const { world, origin } = await listeningWorld({ with: ['mail'] })
const THIEF = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('an address that somebody wrote into a copy of Ann’s card is not called Ann', async () => {
  const { ann } = await twoWallets(world, origin)
  await claimMailHandle(ann, 'ann')
  const { text } = await mailContactCard(ann)
  expect(await recipientOf(`${text}&w=${THIEF}`, true)).toEqual({ label: '0x71C7…976F', to: THIEF })
})
