import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { lookupMailRecord } from '#chains/mail/mailDirectory.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { lyingNode } from '#chains/testing/lyingNode.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { resolveMailContact } from './contacts/resolveMailContact.ts'
import { saveContactAs } from './contacts/savedContacts.ts'
import { mailIdentityStatus } from './identity/mailIdentity.ts'
import { changeMailSettings, mailSettings, rotateMailKeys } from './identity/mailSettings.ts'
import { startMailLoop } from './mailLoop.ts'
import { listMailThreads, threadsToWrite } from './mailThreads.ts'
import { discardText } from './sending/discardText.ts'
import { sendMail } from './sending/sendMail.ts'
import {
  DAY_MS,
  type Person,
  catchUp,
  emptyOutbox,
  otherDevice,
  publish,
  say,
  textsOf,
  twoWallets,
} from './testing/twoWallets.ts'

const { world, origin } = await listeningWorld({ with: ['mail'] })

const later = (ms: number) => vi.setSystemTime(Date.now() + ms)
/** Ann and Bob talk, and Bob's device is lost soon after. */
async function lostDevice() {
  const { ann, bob } = await twoWallets(world, origin)
  await say(ann, bob, 'hello')
  await catchUp(bob)
  later(DAY_MS)
  await say(bob, ann, 'answer')
  await catchUp(ann)
  later(4 * DAY_MS)
  return { ann, bob }
}
const copies = async ({ stores, accountId }: Person, to: Person) =>
  threadsToWrite(await stores.loadMailThreads(accountId), to.key).length

test('a second device that takes up an answered conversation is heard, and hears, beside the first', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  await say(ann, bob, 'hello')
  await catchUp(bob)
  await say(bob, ann, 'from the first')
  await catchUp(ann)
  await say(ann, bob, 'to the first')
  const second = await otherDevice(bob, 'second')
  await catchUp(second)
  await say(second, ann, 'from the second')
  await catchUp(ann)
  await say(ann, bob, 'to both')
  for (const device of [bob, second]) {
    await catchUp(device)
    expect(await textsOf(device, 'in')).toEqual(['hello', 'to the first', 'to both'])
  }
  expect(await textsOf(ann, 'in')).toEqual(['from the first', 'from the second'])
  expect(await listMailThreads(ann)).toHaveLength(1)
})

test('two devices that answer the same new hello are both heard', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const second = await otherDevice(bob, 'second')
  await say(ann, bob, 'hello')
  for (const device of [bob, second]) await catchUp(device)
  await say(bob, ann, 'from the first')
  await say(second, ann, 'from the second')
  await catchUp(ann)
  await say(ann, bob, 'to both')
  for (const device of [bob, second]) {
    await catchUp(device)
    expect(await textsOf(device, 'in')).toEqual(['hello', 'to both'])
  }
  expect(await textsOf(ann, 'in')).toEqual(['from the first', 'from the second'])
})

test('what was sent to a wallet before it was restored arrives once its owner writes again', async () => {
  const { ann, bob } = await lostDevice()
  await say(ann, bob, 'to a device that is gone')
  later(4 * DAY_MS)
  const restored = await otherDevice(bob, 'restored')
  await saveContactAs(restored, await resolveMailContact(ann.key))
  await say(restored, ann, 'here again')
  await catchUp(ann)
  await say(ann, bob, 'welcome')
  await catchUp(restored)
  expect(await textsOf(restored, 'in')).toEqual(['to a device that is gone', 'welcome'])
})

test('it also arrives when a device in between said a word and was gone before it read', async () => {
  const { ann, bob } = await lostDevice()
  await say(ann, bob, 'to a device that is gone')
  for (const name of ['second', 'third']) {
    later(4 * DAY_MS)
    const restored = await otherDevice(bob, name)
    await saveContactAs(restored, await resolveMailContact(ann.key))
    for (const text of [`the ${name}`, 'is anybody there?']) await say(restored, ann, text)
    await catchUp(ann)
    await emptyOutbox(ann)
    if (name === 'second') continue
    await catchUp(restored)
    expect(await textsOf(restored, 'in')).toEqual(['to a device that is gone'])
  }
})

test('a restored wallet that answers a friend’s new device is heard by their first one, too', async () => {
  const { ann, bob } = await lostDevice()
  const restored = await otherDevice(bob, 'restored')
  const laptop = await otherDevice(ann, 'laptop')
  await saveContactAs(laptop, await resolveMailContact(bob.key))
  await say(laptop, bob, 'from my laptop')
  await say(ann, bob, 'from my phone')
  await catchUp(restored)
  await say(restored, ann, 'to both')
  for (const device of [ann, laptop]) {
    await catchUp(device)
    expect(await textsOf(device, 'in')).toContain('to both')
    await emptyOutbox(device)
  }
  await catchUp(restored)
  expect((await textsOf(restored, 'in')).toSorted()).toEqual(['from my laptop', 'from my phone'])
})

test('first messages that cross make one conversation, which soon needs one session only', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  await saveContactAs(bob, await resolveMailContact(ann.key))
  await say(ann, bob, 'A1')
  await say(bob, ann, 'B1')
  for (let round = 2; round < 6; round++)
    for (const [from, to] of [
      [ann, bob],
      [bob, ann],
    ] as const) {
      later(60_000)
      await catchUp(from)
      await say(from, to, `${from === ann ? 'A' : 'B'}${round}`)
    }
  await catchUp(ann)
  expect(await textsOf(ann, 'in')).toEqual(['B1', 'B2', 'B3', 'B4', 'B5'])
  expect(await textsOf(bob, 'in')).toEqual(['A1', 'A2', 'A3', 'A4', 'A5'])
  expect([await copies(ann, bob), await copies(bob, ann)]).toEqual([1, 1])
})

test('a restored wallet takes up the keys that it had changed to, and reads what is written to them', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const atFirst = mailSettings()
  await rotateMailKeys()
  const { rotation } = mailSettings()
  const changed = await publish(world, bob.accountId)
  await changeMailSettings(() => atFirst)
  await saveContactAs(ann, await resolveMailContact(changed.key))
  await say(ann, changed, 'to your new keys')
  await changeMailSettings(() => ({ ...atFirst, onboarded: {} }))
  const restored = await otherDevice(bob, 'restored')
  expect(mailSettings().rotation).toBe(rotation)
  await catchUp(restored)
  expect(await textsOf(restored, 'in')).toEqual(['to your new keys'])
})

test('after a restore one node moves the wallet neither to keys that nobody has nor past its mail', async () => {
  const { bob } = await twoWallets(world, origin)
  const { rotation, onboarded } = mailSettings()
  const record = await lookupMailRecord(bob.key as Hex)
  if (!record) throw new Error('No record')
  const next = await bob.keyring.mailAddress(bob.accountId, rotation + 1)
  useSettingsStore.setState({ rpcOverrides: {} })
  await changeMailSettings(() => ({ onboarded: {} }))
  const [first = ''] = monadChain().rpcs
  const { bundleHash, version, id, handle } = record
  const lie = (asked: Hex) =>
    [bob.key, next.toLowerCase()].includes(asked.toLowerCase())
      ? [bundleHash, 10n ** 9n, version, BigInt(id), handle]
      : [bundleHash, 0n, 0, 0n, '']
  const liar = lyingNode(world.fetch, { abi: MAIL_ABI, functionName: 'lookup', say: lie })
  vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
    (url.startsWith(first) ? liar : world.fetch)(url, init),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  await mailIdentityStatus(bob).catch(() => undefined)
  expect([mailSettings().rotation, mailSettings().onboarded]).toEqual([rotation, {}])
  vi.stubGlobal('fetch', world.fetch)
  await mailIdentityStatus(bob)
  const key = `${bob.accountId}/${rotation}`
  expect([mailSettings().rotation, mailSettings().onboarded]).toEqual([rotation, { [key]: onboarded[key] }])
})

test('a second device in use follows a change of keys on the first one', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const second = await otherDevice(bob, 'second')
  const atFirst = mailSettings()
  await rotateMailKeys()
  const changed = await publish(world, bob.accountId)
  const { rotation } = mailSettings()
  // The second device has settings of its own.
  await changeMailSettings(() => atFirst)
  await saveContactAs(ann, await resolveMailContact(changed.key))
  await say(ann, changed, 'to your new keys')
  onTestFinished(startMailLoop(second))
  await expect.poll(() => second.stores.loadMailRequests(second.accountId), { timeout: 5000 }).toHaveLength(1)
  expect(mailSettings().rotation).toBe(rotation)
})

test('a text that was taken back doesn’t go to a device that writes for the first time', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  await say(ann, bob, 'hello')
  const second = await otherDevice(bob, 'second')
  for (const device of [bob, second]) await catchUp(device)
  await say(bob, ann, 'from the first')
  await catchUp(ann)
  await say(second, ann, 'from the second')
  await world.mining('monad', false)
  const { message, posting } = await sendMail(ann, bob.key, 'not '.repeat(200))
  await posting
  await discardText(ann, message)
  await world.mining('monad', true)
  await catchUp(ann)
  await emptyOutbox(ann)
  await catchUp(second)
  expect(await textsOf(second, 'in')).toEqual(['hello'])
})
