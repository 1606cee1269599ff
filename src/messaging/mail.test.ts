/*
 * Plays whole mail conversations between wallets on a simulated chain, with IndexedDB held in
 * memory, and checks what each side stores, shows and posts. Most tests set up two people, send
 * through the real sending code, let the receiver scan, and compare texts, message states or open
 * requests. The tests share one world, so posts of earlier tests stay on the chain and may have to
 * be read past. Mail settings and node overrides sit in a store common to both people, so a
 * rotation reaches both at once. Time is moved by hand, and faults and replaced fetches have to be
 * lifted again before honest answers can return.
 */
import 'fake-indexeddb/auto'

import { encodeFunctionData, formatEther, parseEther, toHex } from 'viem'
import { getBlock, getTransaction, getTransactionCount } from 'viem/actions'
import { expect, onTestFinished, test, vi } from 'vitest'

import { holdModal } from '#app/session/modalHolds.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { bucketBlocks } from '#chains/mail/mailBuckets.ts'
import { postEnvelopes } from '#chains/mail/mailWrites.ts'
import { mailContractAddress, monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { mailInboxTopic } from '#core/mail/mailBundle.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { noteSilence } from '#lib/endpoints.ts'
import { orThrow } from '#lib/outcome.ts'
import { lyingNode } from '#chains/testing/lyingNode.ts'
import { FAULTS } from '#world/faults.ts'

import { resolveMailContact } from './contacts/resolveMailContact.ts'
import {
  VERIFIED_KEYS_CHANGED,
  mailSafetyNumberFor,
  markContactVerified,
  saveContactAs,
} from './contacts/savedContacts.ts'
import { mailContactCard } from './identity/mailContactCard.ts'
import { mailGasStatus } from './identity/mailGas.ts'
import { claimMailHandle, mailIdentityStatus, publishMailKeys } from './identity/mailIdentity.ts'
import { changeMailSettings, mailSettings, rotateMailKeys } from './identity/mailSettings.ts'
import { enableMailUpgrade } from './identity/mailUpgrade.ts'
import { type Mailer, createMailer, nowSeconds } from './Mailer.ts'
import { lookForMailNow, startMailLoop } from './mailLoop.ts'
import type { MailMessage } from './mailRecords.ts'
import { listMailThreads, markThreadRead, threadMessages } from './mailThreads.ts'
import {
  acceptMailRequest,
  ignoreMailRequest,
  letMailSenderIn,
  requestFrom,
} from './receiving/mailRequests.ts'
import { scanMail } from './receiving/scanMail.ts'
import { discardText } from './sending/discardText.ts'
import { missingForRefused } from './sending/missingForRefused.ts'
import { postWaitingMail } from './sending/postWaitingMail.ts'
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

/**
 * Started once, before the tests are registered. Faults, mining mode and balances set here act on
 * the same chain for all tests, so a test that changes them has to put them back.
 */
const { world, origin } = await listeningWorld({ with: ['mail'] })

/**
 * Moves the clock that Date reads; a negative value turns it back. The chain keeps its own time,
 * so a test that needs both to move also calls world.advance.
 */
const later = (ms: number) => vi.setSystemTime(Date.now() + ms)
const requestsOf = ({ stores, accountId }: Mailer) => stores.loadMailRequests(accountId)
/**
 * The key of a person is also the address that pays for posts, so its transaction count tells how
 * many posts were mined. A transaction that still waits to be mined is not counted.
 */
const sentBy = ({ key }: Person) => getTransactionCount(monadClient(), { address: key as Hex })

/**
 * Gives an open conversation with one message in it. Later tests expect that text as 'hello', so
 * the spaces around it must be gone by the time it is shown.
 */
async function friends() {
  const { ann, bob } = await twoWallets(world, origin)
  await say(ann, bob, ' hello ')
  await catchUp(bob)
  return { ann, bob }
}

/**
 * Looks at the first listed thread only, so it suits a mailer that has a single conversation. The
 * opening hello counts too: a 'posted' stands in front of the states of whatever a test sends
 * after friends().
 */
async function statesOf(mailer: Mailer) {
  const [thread] = await listMailThreads(mailer)
  return (await threadMessages(mailer, thread?.sessionId ?? '')).map(({ status }) => status)
}

/** In one block of today's inbox. */
async function postRaw(from: Person, to: Person, payloads: readonly Hex[]) {
  // The bucket follows from the keys of the reader and the time, so it is worked out from the
  // receiver's published bundle and not from the sender's.
  const bucket = mailInboxTopic((await mailIdentityStatus(to)).bundle, nowSeconds())
  // Posting needs to know which rotation of the keys signs, and a Person is completed here with
  // the current one from the settings.
  const sender = { ...from, rotation: mailSettings().rotation }
  // This goes round sendMail, its stores and its outbox, so the bytes land on chain just as given.
  // A failed post throws here and can't pass for mail that was rightly ignored.
  orThrow(
    await postEnvelopes(
      sender,
      payloads.map(() => bucket),
      payloads,
    ),
  )
}

/** The mailer with some calls of its key ring replaced. */
function withKeyring({ accountId, keyring }: Mailer, calls: Partial<Mailer['keyring']>): Mailer {
  // A name found in calls is taken from there, and any other from the real ring. The original
  // mailer stays as it was, and since the account is the same, what this one stores can be read
  // through the original.
  return createMailer(
    accountId,
    new Proxy(keyring, { get: (all, name) => Reflect.get(name in calls ? calls : all, name) }),
    0,
  )
}

test('a request that is accepted days later has its whole first message and all that followed', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  // 700 times five characters and three more make 3503, far beyond the 80 that the request keeps
  // as its preview. Only a text opened from the envelope itself can come back whole.
  const long = `${'word '.repeat(700)}end`
  await say(ann, bob, long)
  expect(await scanMail(bob)).toEqual({ received: 0, requests: 1 })
  // The second text is sent on day three and the third on day six, each scanned while the request
  // is still unanswered. They must neither open requests of their own nor be lost.
  for (const text of ['second', 'third']) {
    later(3 * DAY_MS)
    await say(ann, bob, text)
    await scanMail(bob)
  }
  expect(await requestsOf(bob)).toMatchObject([{ preview: long.slice(0, 80), senderMailAddress: ann.key }])
  await catchUp(bob)
  // Accepting brings the texts in the order of sending and uses up the request.
  expect([await textsOf(bob), await requestsOf(bob)]).toEqual([[long, 'second', 'third'], []])
})

test('an ignored sender stays away, and a hello under another’s name is refused', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  await say(ann, bob, 'hello')
  await scanMail(bob)
  const [request] = await requestsOf(bob)
  if (!request) throw new Error('No request')
  // A copy of Ann's request that names Bob's own address as the sender. The hello inside was made
  // with Ann's keys, so it can't agree with the keys that this address has on chain.
  await bob.stores.addMailRequest(bob.accountId, {
    ...request,
    sessionId: '0x01',
    senderMailAddress: bob.key as Hex,
  })
  await expect(acceptMailRequest(bob, '0x01')).rejects.toThrow('on-chain keys changed')
  // The forged copy has to go, or the count of one request further down would be two.
  await bob.stores.removeMailRequest(bob.accountId, '0x01')
  expect(await requestFrom(bob, request, [await resolveMailContact(ann.key)])).toMatchObject({ key: ann.key })
  // Without an answer nobody can tell who is ignored, and the request stays.
  const mend = world.fault('monad-1', { on: 'eth_getLogs', drop: true, times: 99 })
  // With the logs out of reach the sender can't be established. Ignoring must then fail as a whole
  // and not drop the request without remembering whom to ignore.
  await expect(ignoreMailRequest(bob, request.sessionId)).rejects.toBeInstanceOf(Error)
  expect(await requestsOf(bob)).toHaveLength(1)
  mend()
  await ignoreMailRequest(bob, request.sessionId)
  // Without cursors the next scan reads the same bucket from its start. Finding no request then
  // proves that the sender is ignored, and not merely that the hello was read before.
  await bob.stores.saveMailCursors(bob.accountId, {})
  expect([await scanMail(bob), await requestsOf(bob)]).toEqual([{ received: 0, requests: 0 }, []])
  await say(ann, bob, 'may I?')
  // Letting the sender in also brings back the hello that was ignored earlier, which is why two
  // texts are expected below.
  await letMailSenderIn(bob, ann.key)
  await catchUp(bob)
  expect(await textsOf(bob)).toEqual(['hello', 'may I?'])
})

test('ignoring a forged request drops only that one, and not the person whose keys it claims', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  // A third mailer with keys of its own, so its hello is valid in itself and only the name put on
  // it later is false.
  const mallory = await otherDevice(bob, 'mallory')
  await saveContactAs(mallory, await resolveMailContact(bob.key))
  await say(mallory, bob, 'in the name of Ann')
  expect((await scanMail(bob)).requests).toBe(1)
  const { bundleHash, publishedBlock } = await mailIdentityStatus(ann)
  for (const own of await requestsOf(bob)) {
    await bob.stores.removeMailRequest(bob.accountId, own.sessionId)
    // Only the claimed address, bundle hash and block are exchanged for Ann's real ones. The
    // sealed part is still the other sender's, which is what requestFrom has to notice.
    const forged = {
      ...own,
      senderMailAddress: ann.key as Hex,
      senderBundleHash: bundleHash,
      senderBundleBlock: publishedBlock ?? 0n,
    }
    await bob.stores.addMailRequest(bob.accountId, forged)
    expect(await requestFrom(bob, forged, [await resolveMailContact(ann.key)])).toBeUndefined()
    await ignoreMailRequest(bob, own.sessionId)
  }
  await saveContactAs(bob, await resolveMailContact(ann.key))
  // Both hellos are met again from the start of the bucket. The forger's must stay away, while
  // Ann's new one must appear, since she was never the one ignored.
  await bob.stores.saveMailCursors(bob.accountId, {})
  await say(ann, bob, 'truly Ann')
  await scanMail(bob)
  expect(await requestsOf(bob)).toMatchObject([{ preview: 'truly Ann' }])
})

test('a post without a receipt is followed, never signed again, and nothing overtakes it', async () => {
  const { ann, bob } = await friends()
  const before = await sentBy(bob)
  // With mining off the node takes transactions but gives no receipts, so a post is neither
  // confirmed nor refused.
  await world.mining('monad', false)
  for (const text of ['with a ratchet step', 'after it']) await (await sendMail(bob, ann.key, text)).posting
  // One more pass over the outbox while nothing is mined. It has to look after the posts it knows
  // and must not send them a second time.
  await postWaitingMail(bob)
  expect(await statesOf(bob)).toEqual(['posted', 'pending', 'pending'])
  await world.mining('monad', true)
  await world.mine('monad')
  await emptyOutbox(bob)
  await scanMail(ann)
  expect(await textsOf(ann)).toEqual(['hello', 'with a ratchet step', 'after it'])
  // Two texts, two transactions. Had the extra pass signed either again, the count would have gone
  // up by three or more.
  expect(await sentBy(bob)).toBe(before + 2)
})

test('a text for an open conversation is stored without the network, and goes out when it is back', async () => {
  const { ann, bob } = await friends()
  const mend = world.fault('monad-1', { drop: true, times: 999 })
  // sendMail itself succeeds, as the text is already stored. The failure arrives as the value of
  // posting, which resolves to an Error and doesn't reject, so a caller has to look at it.
  expect(await (await sendMail(bob, ann.key, 'from a tunnel')).posting).toBeInstanceOf(Error)
  expect(await statesOf(bob)).toEqual(['posted', 'failed'])
  mend()
  await emptyOutbox(bob)
  await scanMail(ann)
  expect(await textsOf(ann, 'in')).toEqual(['from a tunnel'])
})

test('a refused envelope goes out before the next, into the bucket of that later day', async () => {
  const { ann, bob } = await friends()
  const mend = world.fault('monad-1', { ...FAULTS.noFunds, times: 99 })
  expect(await (await sendMail(bob, ann.key, 'refused')).posting).toBeInstanceOf(Error)
  expect(await statesOf(bob)).toEqual(['posted', 'failed'])
  mend()
  // The refused text was written for a bucket that is five days old by now. Ann scans before it is
  // posted again, so she has already been past that day when the text goes out.
  later(5 * DAY_MS)
  await scanMail(ann)
  await say(bob, ann, 'next')
  await scanMail(ann)
  // Sending 'next' also posts the refused text, and first: the messages of a conversation have to
  // reach the chain in their order.
  expect([await textsOf(ann, 'in'), await statesOf(bob)]).toEqual([
    ['refused', 'next'],
    ['posted', 'posted', 'posted'],
  ])
})

test('junk, replays and a colliding tag hide nothing, not even what follows a ratchet step in its block', async () => {
  const { ann, bob } = await friends()
  const [thread] = await listMailThreads(bob)
  if (!thread) throw new Error('No thread')
  // 0x41 is the letter A, and 0xff is no valid UTF-8, so the body must arrive as A and the
  // replacement character U+FFFD instead of failing.
  const step = await bob.keyring.mailSealMessage(bob.accountId, thread.session, 2 ** 52, '0x41ff')
  // Sealed from the session that the step before returned, so it can be opened only once that step
  // has been taken.
  const next = await bob.keyring.mailSealMessage(bob.accountId, step.session, 0, '0x42')
  // The real envelope with one zero byte too many. It is posted ahead of the intact one, so a
  // failed opening must leave the session able to open what follows.
  const damaged: Hex = `${step.envelope}00`
  await postRaw(bob, ann, ['0x00', '0x0101', '0x010300', damaged, step.envelope, next.envelope])
  // Both envelopes once more, in the opposite order. Together with the first post that makes eight
  // payloads, of which just two may count as received.
  await postRaw(bob, ann, [next.envelope, step.envelope])
  // Another conversation stands first, and its tags seem to match everything.
  await saveContactAs(ann, await resolveMailContact(ann.key))
  await say(ann, ann, 'note')
  // Each true match is preceded by a false one for session 0. The scan has to go on to the next
  // match when the first can't open the envelope.
  const colliding = withKeyring(ann, {
    mailMatchTags: async (...asked) => {
      const matches = await ann.keyring.mailMatchTags(...asked)
      return matches.flatMap((match) => [{ ...match, kind: 'session', session: 0 }, match])
    },
  })
  expect(await scanMail(colliding)).toEqual({ received: 2, requests: 0 })
  // The first message is the hello from friends(). The two after it must carry the present time,
  // whatever number their seals were given.
  const received = (await threadMessages(ann, thread.sessionId)).slice(1)
  expect(received).toMatchObject([
    { body: 'A\uFFFD', ratchet: true, timestamp: Date.now() },
    { body: 'B', ratchet: false, timestamp: Date.now() },
  ])
})

test('a text that was stored just before a reload is not shown twice, though an answer has changed the keys since', async () => {
  const { ann, bob } = await friends()
  await say(ann, bob, 'once')
  // Storing anything labelled 'threads' fails while other labels still work. The scan is cut off
  // between the message and its thread, as a reload at that moment would do.
  const reloaded = withKeyring(bob, {
    mailSealStore: (id, label, data) =>
      label === 'threads'
        ? Promise.reject(new Error('reloaded'))
        : bob.keyring.mailSealStore(id, label, data),
  })
  await expect(scanMail(reloaded)).rejects.toThrow('reloaded')
  // The answer moves the keys on before the envelope is met again. Recognising the text as already
  // stored must therefore not depend on opening it once more.
  await say(bob, ann, 'with a ratchet step')
  await scanMail(bob)
  expect(await textsOf(bob, 'in')).toEqual(['hello', 'once'])
})

test('a quiet pass fetches no logs and opens no messages', async () => {
  const { bob } = await friends()
  // The spy still calls the real function, so the scan works as usual and the labels it opens can
  // be looked at afterwards.
  const mailOpenStore = vi.fn<Mailer['keyring']['mailOpenStore']>(bob.keyring.mailOpenStore)
  // Requests made while setting up are left out by remembering where the log stood.
  const from = world.requests.length
  await scanMail(withKeyring(bob, { mailOpenStore }))
  // eth_call is enough to learn that the buckets hold nothing new. An eth_getLogs in this set
  // would mean that a quiet pass fetches logs.
  expect(new Set(world.requests.slice(from).flatMap(({ calls }) => calls))).toEqual(new Set(['eth_call']))
  expect(mailOpenStore.mock.calls.filter(([, label]) => label.startsWith('m-'))).toEqual([])
})

test('with stronger keys on both sides the conversation moves over, with its history', async () => {
  const { ann, bob } = await friends()
  const number = await mailSafetyNumberFor(ann, bob.key)
  await enableMailUpgrade(ann)
  await say(ann, bob, 'only mine')
  await enableMailUpgrade(bob)
  // A second upgrade has nothing to publish and says so with a null hash instead of paying for
  // another transaction.
  expect((await enableMailUpgrade(bob)).hash).toBeNull()
  // Eleven hours after the upgrade Ann still writes in generation 1. One hour more, twelve in all,
  // and the next text has to find Bob's stronger keys.
  later(11 * 3_600_000)
  await say(ann, bob, 'not looked again yet')
  expect(await listMailThreads(ann)).toMatchObject([{ generation: 1 }])
  later(3_600_000)
  await say(ann, bob, 'stronger')
  // The faked clock stands still by itself, so without this second both texts would carry the same
  // time and their order would be left open.
  later(1000)
  await say(bob, ann, 'crossing')
  for (const person of [ann, bob]) await scanMail(person)
  const all = ['hello', 'only mine', 'not looked again yet', 'stronger', 'crossing']
  expect([await textsOf(ann), await textsOf(bob), await requestsOf(bob)]).toEqual([all, all, []])
  const threads = await listMailThreads(bob)
  // Bob has one thread, not one for each generation. Its four unread texts are those from Ann on
  // both sides of the move; 'crossing' is his own.
  expect(threads).toMatchObject([{ generation: 2, unread: 4 }])
  await markThreadRead(bob, threads[0]?.sessionId ?? '')
  expect(await listMailThreads(bob)).toMatchObject([{ unread: 0 }])
  const numbers = [await mailSafetyNumberFor(ann, bob.key), await mailSafetyNumberFor(bob, ann.key)]
  // Three numbers, two values: the one from before the upgrade, and a new one on which both sides
  // agree.
  expect(new Set([number, ...numbers]).size).toBe(2)
})

test('after a rotation a conversation goes on, even one that waits for its first ratchet step', async () => {
  const { ann, bob } = await friends()
  await say(bob, ann, 'to your old keys')
  await rotateMailKeys()
  await scanMail(ann)
  // The rotated mail key is a new address without a balance. Here sendMail itself rejects, unlike
  // the failures that only show up in posting.
  await expect(sendMail(ann, bob.key, 'unfunded')).rejects.toThrow(
    'The mail key is out of gas — top it up to send.',
  )
  await publish(world, ann.accountId)
  await say(ann, bob, 'from my new key')
  await scanMail(bob)
  expect(await textsOf(bob)).toEqual(['hello', 'to your old keys', 'from my new key'])
  expect(await textsOf(ann)).toEqual(await textsOf(bob))
  expect(await mailSafetyNumberFor(ann, bob.key)).toBe(await mailSafetyNumberFor(bob, ann.key))
})

test('a first text that the mail key can’t pay for waits, says what is missing, and goes out once that is there', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const engine = await world.evm('monad')
  // Sets the balance and doesn't add to it, so each call states all that the mail key holds, given
  // in MON and passed on as wei in hex.
  const hold = (mon: string) => engine.ask('anvil_setBalance', [ann.key, toHex(parseEther(mon))])
  await hold('0.01')
  const { posting } = await sendMail(ann, bob.key, 'hello')
  expect(await posting).toMatchObject({ message: 'The mail key is out of gas — top it up to send.' })
  expect(await statesOf(ann)).toEqual(['failed'])
  expect(await missingForRefused(ann, bob.key)).toBeGreaterThan(parseEther('0.01'))
  await hold('1')
  // A result below zero means that the balance covers the post with something to spare. It is no
  // error, so callers have to compare with zero.
  expect(await missingForRefused(ann, bob.key)).toBeLessThan(0n)
  await emptyOutbox(ann)
  await catchUp(bob)
  expect(await textsOf(bob)).toEqual(['hello'])
})

test('the handle of an earlier identity still leads to somebody who reads', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  await claimMailHandle(bob, '@earlier')
  await rotateMailKeys()
  // Only Ann publishes again after the rotation. The handle still leads to the keys that Bob had
  // before it, and he must be able to read what is sent to them.
  const newAnn = await publish(world, ann.accountId)
  await saveContactAs(newAnn, await resolveMailContact('@earlier'))
  await say(newAnn, bob, 'to your handle')
  await catchUp(bob)
  expect(await textsOf(bob)).toEqual(['to your handle'])
})

test('keys that were verified in person are not replaced without a yes', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const now = await resolveMailContact(bob.key)
  // The contact is Bob's real one but for a made-up bundle hash, so to Ann his keys on chain look
  // like different ones from those she verified.
  const verified = { ...now, verifiedInPerson: true, bundleHash: `0x${'12'.repeat(32)}` } as const
  await ann.stores.saveMailContact(ann.accountId, verified)
  await expect(saveContactAs(ann, now)).rejects.toMatchObject({ code: VERIFIED_KEYS_CHANGED })
  await saveContactAs(bob, await resolveMailContact(ann.key))
  await say(bob, ann, 'from other keys')
  await scanMail(ann)
  const [request] = await requestsOf(ann)
  await expect(acceptMailRequest(ann, request?.sessionId ?? '')).rejects.toThrow('have changed')
  // Neither saving nor accepting a request may have touched the stored contact, so it is compared
  // as a whole.
  expect(await ann.stores.findMailContact(ann.accountId, bob.key)).toEqual(verified)
  // New keys can be taken on request, but the check in person was about the old ones, so the mark
  // is lost with them.
  expect(await saveContactAs(ann, now, { takeNewKeys: true })).toMatchObject({ verifiedInPerson: false })
})

test('a long text holds up nobody else, and until it goes out it can be taken back', async () => {
  const { ann, bob } = await friends()
  await saveContactAs(bob, await resolveMailContact(bob.key))
  // Sealing fails, so a text sent through this mailer is stored without ever becoming an envelope.
  // That is the first of the two stages at which a text is taken back here.
  const locked = withKeyring(bob, { mailSealMessage: () => Promise.reject(new Error('locked')) })
  const write = async (text: string) => {
    const { message, posting } = await sendMail(locked, ann.key, text)
    await posting
    return message
  }
  await discardText(bob, await write('taken back'))
  // Now sealing works and the node refuses the gas estimate, so the second text is taken back
  // after it was sealed but before it is on chain.
  const mend = world.fault('monad-1', {
    on: 'eth_estimateGas',
    refuse: { code: 3, message: 'execution reverted' },
    times: 9,
  })
  const refused = await sendMail(bob, ann.key, 'refused, and taken back')
  expect(await refused.posting).toBeInstanceOf(Error)
  mend()
  await discardText(bob, refused.message)
  await write('long '.repeat(200))
  const before = await sentBy(bob)
  await say(bob, bob, 'short')
  const [self] = await listMailThreads(bob)
  const [short] = await threadMessages(bob, self?.sessionId ?? '')
  const { nonce } = await getTransaction(monadClient(), { hash: short?.txHash ?? '0x' })
  // A nonce of before or before + 1 leaves room for one transaction at most ahead of the short
  // text, so the long one can't have kept it waiting for long.
  expect(nonce).toBeLessThan(before + 2)
  await scanMail(ann)
  // Neither of the texts taken back has arrived, while the long one has, without its last space.
  expect(await textsOf(ann, 'in')).toEqual(['long '.repeat(200).trim()])
  // What has been posted can't be called back, so discarding must refuse instead of only hiding it
  // on this side.
  await expect(discardText(bob, short as MailMessage)).rejects.toThrow('on its way')
})

test('the mail key can publish with what it is asked for', async () => {
  const { ann } = await twoWallets(world, origin)
  await rotateMailKeys()
  const { mailAddress, publishWei } = await mailGasStatus(ann)
  // The key gets exactly the amount asked for. An estimate that is too low by any amount would
  // make the publishing below fail.
  await world.fund('monad', mailAddress, formatEther(publishWei))
  expect((await publishMailKeys(ann)).hash).not.toBeNull()
})

test('a card, a handle and an id lead to the same keys; a card is believed only as far as the chain agrees', async () => {
  const { ann, bob } = await twoWallets(world, origin)
  const { id } = await claimMailHandle(bob, '@Bob')
  const { text } = await mailContactCard(bob)
  await markContactVerified(ann, bob.key)
  for (const typed of [` ${text}\n`, text.replace('n=bob', 'n=support'), '@bob', `#${id}`])
    expect(await saveContactAs(ann, await resolveMailContact(typed))).toMatchObject({
      key: bob.key,
      displayName: '@bob',
      verifiedInPerson: true,
    })
  const other = `0x${'12'.repeat(32)}`
  // Each entry breaks one thing and names the sentence for it. The fourth is cut to 42 characters,
  // 0x and 40 digits, which makes it a well-formed address that has published no keys.
  for (const [typed, sentence] of [
    [text.replace(/h=\w+/, `h=${other}`), 'do not match their on-chain fingerprint'],
    [text.replace(/&b=\d+/, '&b=1'), 'The card points at a block with no keys.'],
    [`${text}&u=${other}&ub=1`, 'upgraded keys that are not on chain'],
    [other.slice(0, 42), 'no published messaging keys yet'],
    ['@nobody', 'No one holds @nobody.'],
    ['#999', 'No one holds #999.'],
  ] as const)
    await expect(resolveMailContact(typed)).rejects.toThrow(sentence)
})

test.each([
  ['who holds a handle', 'resolve', (ann: Person) => ann.key],
  ['an address’s keys', 'lookup', () => [`0x${'12'.repeat(32)}`, 5n, 1, 7n, '']],
])('one of two nodes can’t say %s', async (_, functionName, say) => {
  // Inside this test say is the false answer from the table and hides the imported helper of that
  // name.
  const { ann, bob } = await twoWallets(world, origin)
  const { id } = await claimMailHandle(bob, `bob_${functionName}`)
  useSettingsStore.setState({ rpcOverrides: {} })
  vi.stubGlobal('fetch', world.fetch)
  // Registered as soon as fetch is replaced, so the real one returns even when an expectation
  // fails halfway.
  onTestFinished(() => void vi.unstubAllGlobals())
  const typed = [`@bob_${functionName}`, `#${id}`, bob.key]
  // All three ways to name Bob work while the nodes agree, so the failure at the end can only come
  // from the false answer.
  for (const text of typed) expect(await resolveMailContact(text)).toMatchObject({ key: bob.key })
  const [first = ''] = monadChain().rpcs
  const liar = lyingNode(world.fetch, { abi: MAIL_ABI, functionName, say: () => say(ann) })
  vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
    (url.startsWith(first) ? liar : world.fetch)(url, init),
  )
  await expect(resolveMailContact(typed[0] ?? '')).rejects.toMatchObject({ code: 'nodes-disagree' })
})

test('keys that another device published count as onboarded, and are not published again', async () => {
  const { ann } = await twoWallets(world, origin)
  // Forgetting that this account was onboarded leaves the device as one that never published,
  // though the keys are on chain.
  await changeMailSettings(() => ({ onboarded: {} }))
  expect((await publishMailKeys(ann)).hash).toBeNull()
  // The entry is kept per account and rotation, so keys of a later rotation don't count as
  // onboarded through it.
  expect(Object.keys(mailSettings().onboarded)).toEqual([`${ann.accountId}/${mailSettings().rotation}`])
})

test('published keys that one node doesn’t know aren’t called unpublished, nor published again', async () => {
  const { ann } = await twoWallets(world, origin)
  useSettingsStore.setState({ rpcOverrides: {} })
  const [first = ''] = monadChain().rpcs
  const say = () => [`0x${'0'.repeat(64)}`, 0n, 0, 0n, '']
  const behind = lyingNode(world.fetch, { abi: MAIL_ABI, functionName: 'lookup', say })
  vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
    (url.startsWith(first) ? behind : world.fetch)(url, init),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  expect((await mailIdentityStatus(ann)).publishedBlock).not.toBeNull()
  // Without the local note the decision rests on the nodes alone, and the one that lags must not
  // lead to a second, needless transaction.
  await changeMailSettings(() => ({ onboarded: {} }))
  expect((await publishMailKeys(ann)).hash).toBeNull()
})

test('the loop rests under a modal sheet, and then receives and posts what was left', async () => {
  const { ann, bob } = await friends()
  await say(ann, bob, 'waiting')
  // Signing fails after the text was sealed, which leaves an envelope in the outbox for the loop
  // to post.
  const locked = withKeyring(bob, { mailSignTx: () => Promise.reject(new Error('locked')) })
  await (
    await sendMail(locked, ann.key, 'left over')
  ).posting
  const mailOpenStore = vi.fn<Mailer['keyring']['mailOpenStore']>(bob.keyring.mailOpenStore)
  // The hold has to be in place before the loop starts, or its first pass could run at once.
  const release = holdModal()
  const stop = startMailLoop(withKeyring(bob, { mailOpenStore }))
  // Reading the store gives a loop that wrongly runs some time to show itself. It goes through
  // Bob's own ring, so it doesn't trigger the spy.
  await textsOf(bob)
  expect(mailOpenStore).not.toHaveBeenCalled()
  release()
  // Each try nudges the loop and looks again, until the hello, the text received and the one left
  // over are all posted.
  await expect
    .poll(async () => {
      lookForMailNow()
      return statesOf(bob)
    })
    .toEqual(['posted', 'posted', 'posted'])
  // A loop left running would go on scanning and posting during the tests that follow.
  stop()
})

test('a tab that missed a rotation passes no first message by in paranoid mode, and doesn’t write under the old keys', async () => {
  const { ann, bob } = await friends()
  await changeMailSettings(() => ({ paranoid: true }))
  // Taken before the rotation, so that putting it back later makes this tab believe that the old
  // keys still hold.
  const mail = mailSettings()
  await rotateMailKeys()
  const [newAnn, newBob] = [await publish(world, ann.accountId), await publish(world, bob.accountId)]
  await saveContactAs(ann, await resolveMailContact(newBob.key))
  useSettingsStore.setState({ mail })
  await say(ann, newBob, 'between the new keys')
  // Put back a second time, because sending may have brought the settings up to date and Bob's
  // scan has to start from the stale ones as well.
  useSettingsStore.setState({ mail })
  await scanMail(bob)
  // The sender is Ann's new key although she wrote through her old mailer with old settings, and
  // the hello shows up as a request in spite of paranoid mode.
  expect(await requestsOf(bob)).toMatchObject([{ senderMailAddress: newAnn.key }])
})

test('a flooded bucket is read over several passes, and the next day’s bucket doesn’t overtake it', async () => {
  const { ann, bob } = await friends()
  const chain = await world.evm('monad')
  const bucket = mailInboxTopic((await mailIdentityStatus(ann)).bundle, nowSeconds())
  const junk = encodeFunctionData({ abi: MAIL_ABI, functionName: 'post', args: [bucket, '0x00'] })
  // 513 posts of junk stand in Ann's bucket before the first real text of that day.
  for (let block = 0; block < 513; block++) await chain.send(mailContractAddress(), 0n, junk)
  await say(bob, ann, 'with a ratchet step')
  later(DAY_MS)
  await say(bob, ann, 'a day later')
  later(3 * DAY_MS)
  // The entries run one after the other. The first pass gets stuck in the junk and must not take
  // the later day's text meanwhile, as that one can only follow the ratchet step; the second pass
  // then finds both.
  expect([(await scanMail(ann)).received, (await scanMail(ann)).received]).toEqual([0, 2])
  expect(await textsOf(ann, 'in')).toEqual(['with a ratchet step', 'a day later'])
})

test.each<[string, (real: readonly bigint[]) => readonly bigint[]]>([
  ['a block twice', (real) => [...real, ...real.slice(-1)]],
  ['a block from before the keys', (real) => [...real, 1n]],
])('a node that names %s makes no mail pass unread', async (_, lie) => {
  const { ann, bob } = await friends()
  const bucket = mailInboxTopic((await mailIdentityStatus(bob)).bundle, nowSeconds())
  await say(ann, bob, 'before')
  // The true list of blocks is read once and then falsified, so it also stays fixed while Bob
  // scans.
  const told = lie(await bucketBlocks(bucket, 0, 999))
  // Cuts the list into the pages asked for, as the contract would. Other buckets look empty.
  const blocksOf = (asked: Hex, from: bigint, limit: bigint) =>
    asked === bucket ? told.slice(Number(from), Number(from + limit)) : []
  // Every node lies here, so there is no honest answer to compare with.
  vi.stubGlobal('fetch', lyingNode(fetch, { abi: MAIL_ABI, functionName: 'blocksOf', say: blocksOf }))
  await scanMail(bob)
  vi.unstubAllGlobals()
  // With n real blocks the lie shows n + 1. A reader that counted the extra one would go on from
  // index n + 1 and miss 'next', which sits at index n.
  for (const text of ['next', 'last']) {
    await say(ann, bob, text)
    await scanMail(bob)
  }
  expect(await textsOf(bob, 'in')).toEqual(['hello', 'before', 'next', 'last'])
})

test.each([
  ['one of the public nodes', {}, [1, 0]],
  ['the person’s own node', { monad: `${origin}/x/monad-1` }, [0, 1]],
])('%s that is days behind doesn’t end the days that it lacks', async (_, rpcOverrides, received) => {
  const { ann, bob } = await friends()
  later(2 * DAY_MS)
  await say(ann, bob, 'while Bob was away')
  later(3 * DAY_MS)
  useSettingsStore.setState({ rpcOverrides })
  const [first = ''] = monadChain().rpcs
  // The person's own node is reached through the ordinary fetch, the public ones through that of
  // the world.
  const honest = 'monad' in rpcOverrides ? fetch : world.fetch
  // The node knows of no mail at all, and the fault below makes its newest block look ancient.
  // That age is the only sign that its empty answer proves nothing.
  const behind = lyingNode(honest, { abi: MAIL_ABI, functionName: 'blocksOf', say: () => [] })
  const mend = world.fault('monad-1', {
    on: 'eth_getBlockByNumber',
    result: { number: '0x1', timestamp: '0x1' },
    times: 99,
  })
  vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
    (url.startsWith(first) ? behind : honest)(url, init),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  const early = await scanMail(bob)
  mend()
  vi.stubGlobal('fetch', honest)
  // Among public nodes another one supplies the text at once. With the person's own node there is
  // nothing to find until it recovers, and the day must still be open then.
  expect([early.received, (await scanMail(bob)).received]).toEqual(received)
})

test('mail arrives within minutes, also hours after the first node has stopped', async () => {
  const { ann, bob } = await friends()
  useSettingsStore.setState({ rpcOverrides: {} })
  const [first = ''] = monadChain().rpcs
  // Kept with its quotes, since it is exchanged inside the JSON body. Once a block number stands
  // here, the first node answers as if the chain had ended there.
  let stoppedAt = '"latest"'
  vi.stubGlobal('fetch', (url: string, init: { body: string }) => {
    const body = url.startsWith(first) ? init.body.replaceAll('"latest"', stoppedAt) : init.body
    return world.fetch(url, { ...init, body })
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const { number, timestamp } = await getBlock(monadClient())
  // Brings the clock in line with the chain, so the hours added to both below keep them together.
  vi.setSystemTime(Number(timestamp) * 1000)
  // All that the tests before have posted comes first.
  for (let pass = 0; pass < 4; pass++) await scanMail(bob)
  await world.advance(3 * 3_600_000)
  later(3 * 3_600_000)
  await say(ann, bob, 'still there?')
  // The node stops at a block from before the new text, so it goes on answering without error and
  // just never knows of it.
  stoppedAt = `"${toHex(number)}"`
  later(10 * 60_000)
  await scanMail(bob)
  expect(await textsOf(bob)).toEqual(['hello', 'still there?'])
})

test('a first node that has lost the logs of old blocks hides neither mail nor anybody’s keys', async () => {
  const { ann, bob } = await friends()
  await say(ann, bob, 'kept elsewhere')
  useSettingsStore.setState({ rpcOverrides: {} })
  const [first = ''] = monadChain().rpcs
  // The first node reports success with an empty list, which looks the same as a block without
  // mail. Only comparing with what else is known can reveal the loss.
  vi.stubGlobal('fetch', (url: string, init: { body: string }) =>
    url.startsWith(first) && init.body.includes('eth_getLogs')
      ? Promise.resolve(Response.json({ jsonrpc: '2.0', id: JSON.parse(init.body).id, result: [] }))
      : world.fetch(url, init),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  await scanMail(bob)
  expect(await textsOf(bob)).toEqual(['hello', 'kept elsewhere'])
  expect(await resolveMailContact(ann.key)).toMatchObject({ key: ann.key })
})

test('a clock that is days off loses no mail, whether it is the reader’s or the sender’s', async () => {
  const { ann, bob } = await friends()
  useSettingsStore.setState({ rpcOverrides: {} })
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  const chainTime = Number((await getBlock(monadClient())).timestamp) * 1000
  // Moves the chain and the clock together, for time that really passes. later alone, as used
  // below, makes a clock wrong.
  const pass = async (ms: number) => {
    await world.advance(ms)
    later(ms)
  }
  vi.setSystemTime(chainTime)
  await scanMail(bob)
  // Only Bob's clock jumps ahead. His scan must not close these six days, for the chain hasn't
  // reached them and mail can still be posted there.
  later(6 * DAY_MS)
  await scanMail(bob)
  vi.setSystemTime(chainTime)
  await pass(DAY_MS)
  await say(ann, bob, 'after Bob’s clock was ahead')
  await pass(3 * DAY_MS)
  await scanMail(bob)
  // Ann writes with a clock three days behind the chain, so her text goes to a day that Bob has
  // scanned already.
  later(-3 * DAY_MS)
  await say(ann, bob, 'while Ann’s is behind')
  later(3 * DAY_MS)
  await scanMail(bob)
  expect(await textsOf(bob)).toEqual(['hello', 'after Bob’s clock was ahead', 'while Ann’s is behind'])
})

test('while no other node answers, days stay open, and the others are left alone for ten minutes', async () => {
  const { bob } = await friends()
  later(2 * DAY_MS)
  useSettingsStore.setState({ rpcOverrides: {} })
  const [first = ''] = monadChain().rpcs
  // Whatever the tests before have made of the nodes, they are asked in the usual order.
  monadChain().rpcs.forEach(noteSilence)
  // Counts what is sent to any node but the first. The first stays honest, while the others answer
  // with status 503.
  let asked = 0
  vi.stubGlobal('fetch', (url: string, init: { body: string }) => {
    if (url.startsWith(first)) return world.fetch(url, init)
    asked++
    return Promise.resolve(new Response('', { status: 503 }))
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const day = await bob.stores.loadMailScanDay(bob.accountId)
  await scanMail(bob)
  expect(asked).toBeGreaterThan(0)
  asked = 0
  await scanMail(bob)
  // The second pass leaves the silent nodes alone, and the day of the scan hasn't moved, as the
  // first node's word isn't enough to close it.
  expect([asked, await bob.stores.loadMailScanDay(bob.accountId)]).toEqual([0, day])
  vi.stubGlobal('fetch', world.fetch)
  // One millisecond more than ten minutes, so the others are asked again. With their answers the
  // scan catches up on the two days that passed at the start.
  later(600_001)
  await scanMail(bob)
  expect(await bob.stores.loadMailScanDay(bob.accountId)).toBe((day ?? 0) + 2)
})
