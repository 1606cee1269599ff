/*
 * Runs folder writes and sharing directly on a VaultState over a chain in memory, without the
 * vault class around it. One test writes a long row of epochs on one device and rebuilds the
 * folder on a second, which shares nothing with the first but the keys and the chain. The other
 * fills a folder with members and checks that a refused share leaves the chain as it was.
 */
import { assert, expect, test } from 'vitest'

import { seededBytes } from '#core/mail/testing/testIdentity.ts'
import { newId } from '#passwords/core/formats.ts'
import { cardOf } from '#passwords/core/keys/card.ts'
import { newIntent } from '#passwords/core/sharing/intents.ts'
import type { Member } from '#passwords/core/sharing/members.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { NOW, keysOf } from '#passwords/core/testing/testVault.ts'

import { ownBuckets, refreshOwnFolders, writeFolder } from './folderRecords.ts'
import { share } from './membership.ts'
import { VaultState } from './VaultState.ts'

const rng = seededBytes('folders')

test('a folder with many members takes any number of changes, and a new device knows every epoch', async () => {
  const chain = memoryChain()
  const open = () => new VaultState(keysOf('alice'), chain, { now: () => NOW, rng })
  const [phone, id] = [open(), newId(rng)]
  const members = Array.from({ length: 31 }, (): Member => ({
    vault: newId(rng),
    card: newId(rng) + newId(rng),
    rights: 'write',
  }))
  const named = { name: 'Family', owner: phone.me, ownerCard: null, rights: 'write', deleted: false } as const
  // Goes past the 256 epochs that one record holds: the last record carries epochs 44 to 299, so
  // the first 44 can come only from earlier records.
  for (let epoch = 0; epoch < 300; epoch++) {
    const { epochs = [], intents = [] } = phone.folders.get(id) ?? {}
    const next = { epoch, key: rng(32), shared: true, members, closedAt: null, openedAt: null }
    // Alternates between two members, so the 300 intents concern only two people and merging is
    // expected to leave two.
    const member = members[epoch % 2] ?? assert.fail()
    const intent = newIntent({ op: 'add', ...member, policy: null }, epoch, phone.deviceId)
    await writeFolder(phone, id, {
      ...named,
      policy: null,
      policies: {},
      epochs: [...epochs.map((one) => ({ ...one, closedAt: one.closedAt ?? epoch })), next],
      intents: [...intents, intent],
    })
  }
  const laptop = open()
  await refreshOwnFolders(laptop, await laptop.reader.beginRead(ownBuckets(laptop)))
  const folder = laptop.folders.get(id)
  expect([folder?.epochs.length, folder?.intents.length]).toEqual([300, 2])
  expect(folder).toEqual(phone.folders.get(id))
  // Records list members for their newest epoch only, so the other lists must come from the record
  // that announced each epoch.
  expect(folder?.epochs.every((one) => one.members.length === 31)).toBe(true)
})

test('one member more than fits a grant is refused before anything is posted: nobody would get a key any more', async () => {
  const chain = memoryChain()
  const [state, id] = [new VaultState(keysOf('alice'), chain, { now: () => NOW, rng }), newId(rng)]
  const members = Array.from({ length: 31 }, (): Member => ({
    vault: newId(rng),
    card: newId(rng) + newId(rng),
    rights: 'write',
  }))
  await writeFolder(state, id, {
    name: 'Family',
    owner: state.me,
    ownerCard: null,
    rights: 'write',
    policy: null,
    policies: {},
    deleted: false,
    epochs: [{ epoch: 0, key: rng(32), shared: true, members, closedAt: null, openedAt: null }],
    intents: [],
  })
  // The folder lists 31 members already, and bob would be the 32nd.
  await expect(share(state, id, cardOf(keysOf('bob')), 'read', null)).rejects.toMatchObject({
    code: 'tooManyMembers',
  })
  // The single log is the folder record written above.
  expect(chain.logs).toHaveLength(1)
})
