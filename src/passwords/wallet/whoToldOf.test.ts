import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { mailContactLabel } from '#core/mail/mailLists.ts'
import { resolveMailContact } from '#messaging/contacts/resolveMailContact.ts'
import { saveContactAs } from '#messaging/contacts/savedContacts.ts'
import { catchUp, say, twoWallets } from '#messaging/testing/twoWallets.ts'

import { whoToldOf } from './whoToldOf.ts'

const { world, origin } = await listeningWorld({ with: ['mail'] })
const VAULT = '0a1b2c3d4e5f60718293a4b5c6d7e8f9'

test('a vault is its owner’s who has written its id, and nobody’s for the one who wrote it', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  await saveContactAs(bob, await resolveMailContact(ann.key))
  await say(bob, ann, `My Kovra: ${VAULT.toUpperCase()}`)
  await catchUp(ann)
  const label = mailContactLabel(await resolveMailContact(bob.key))
  expect([await whoToldOf(ann, VAULT), await whoToldOf(ann, VAULT.replace('0a', '0b'))]).toEqual([
    label,
    undefined,
  ])
  expect(await whoToldOf(bob, VAULT)).toBeUndefined()
})
