/*
 * Runs inscribing, reading and downloading against a simulated chain, and judges them by how a run
 * ends, how many transactions were paid for and what can be read back. Trouble comes in at four
 * places: the signing keyring behind a Proxy, faults set on the nodes, a stubbed fetch and a clock
 * pushed forward. Many upload tests cut a run off at a known step and then call inscribePost again
 * with the same blob. The chain lives on from test to test, so those that count transactions use a
 * fresh persona or compare with a count taken before.
 */
import 'fake-indexeddb/auto'

import { sha256 } from '@noble/hashes/sha2.js'
import { type Hex, encodeFunctionData, getAbiItem, parseGwei, toFunctionSelector, toHex } from 'viem'
import { getTransactionCount, sendRawTransaction } from 'viem/actions'
import { afterAll, afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { readOutbox } from '#chains/evm/outbox.ts'
import { monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { stopNode } from '#chains/testing/stoppedNode.ts'
import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { merkleRoot } from '#core/social/merkleRoot.ts'
import { encodePost } from '#core/social/post/postBlob.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { randomOf } from '#lib/randomOf.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { contractAt } from '#world/evm/place.ts'

import { chunkPost, planChunks } from './chunks.ts'
import { downloadPost } from './downloadPost.ts'
import type { InscribedPost } from './InscribedPost.ts'
import { ZERO_REF, postIdOf } from './inscriptionContract.ts'
import { type InscribeProgress, inscribePost, walletUploadBusy } from './inscribePost.ts'
import { inscribeText } from './inscribeText.ts'
import { listAllPosts, listPostsBy, postById } from './readPosts.ts'
import { recordText, resolvePost } from './resolvePost.ts'
import { retractPost } from './retractPost.ts'
import { putCalldata } from './sendInscriptionTx.ts'
import { listUnfinished } from './unfinishedPosts.ts'

const { world, newPersona, wallet } = await socialWorld()
afterAll(() => world.close())
// Clocks and stubbed globals are put back here even when a test fails halfway. Faults set with
// world.fault are not, so a test has to end its own.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const random = randomOf(7)
/**
 * Drawn from one shared sequence. Two calls of film() therefore give two different posts although
 * text and time are equal, and a test that goes on with a post has to keep its blob.
 */
const noise = (length: number) => Uint8Array.from({ length }, () => Math.floor(random() * 256))
/** Of three chunks: the manifest, and a picture that is a little too large for one. */
const film = (bytes = noise(205_000)) =>
  encodePost({ text: 'Look!', createdAt: 1_800_000_000, media: [{ mime: 'video/mp4', bytes }] })
/**
 * The fixed time makes equal texts equal bytes, so the same persona gets the same id again. The
 * test of an exact repetition rests on that.
 */
const small = (text: string) => encodePost({ text, createdAt: 1_800_000_000 })
const read = async (id: Hex) => resolvePost((await postById(id)) as InscribedPost)

describe('the contract', () => {
  // The path from one leaf up to the root. The split is the largest power of two below the length;
  // the half with the chunk is descended into, and the root of the other half is added afterwards,
  // so the nearest neighbour comes first. With 3 digests and index 0 the split is 2: the inner
  // call gives the root of digest 1, then that of digest 2 follows.
  const prove = (digests: readonly Uint8Array[], index: number): Hex[] => {
    if (digests.length === 1) return []
    let split = 1
    while (split * 2 < digests.length) split *= 2
    const [left, right] = [digests.slice(0, split), digests.slice(split)]
    const [near, far, at] = index < split ? [left, right, index] : [right, left, index - split]
    return [...prove(near, at), bytesTo0x(merkleRoot(far))]
  }

  test('folds chunks to the same root, and proves each of them', async () => {
    const engine = await world.evm('monad')
    const { write, read: ask } = contractAt(engine, INSCRIPTION_ADDRESS as Hex, INSCRIPTION_ABI)
    // All but the first are no powers of two, so their trees are lopsided, and a contract that
    // split elsewhere would get another root.
    for (const count of [2, 3, 5, 6, 7, 11]) {
      const chunks = Array.from({ length: count }, () => noise(3))
      const digests = chunks.map((chunk) => sha256(chunk))
      const root = bytesTo0x(merkleRoot(digests))
      for (const [index, chunk] of chunks.entries())
        await write('put', [root, index, bytesTo0x(digests[index] as Uint8Array), bytesTo0x(chunk)])
      // All chunks are stored by now, so the count alone is wrong. This has to be refused before
      // the right count is published under the same root.
      await expect(write('publish', [root, count - 1, 0, root])).rejects.toThrow(/revert|RootMismatch/)
      await write('publish', [root, count, 0, root])
      for (const [index, digest] of digests.entries()) {
        const args = [root, index, bytesTo0x(digest), prove(digests, index), count]
        expect(await ask('verify', args), `chunk ${index} of ${count}`).toBe(true)
        // The same digest and proof at the next index, wrapping round at the end: with 3 chunks,
        // index 2 is asked about as 0. A proof must hold for one position alone.
        expect(await ask('verify', args.with(1, (index + 1) % count))).toBe(false)
      }
    }
  })

  test('gets chunks as viem would encode them', () => {
    // ABI encoding fills bytes up to whole words of 32. These sizes need 31, 0 and 24 bytes of
    // filling, so the hand-built calldata is compared with a short, a full and a partly filled
    // last word.
    for (const size of [1, 32, 1000]) {
      const chunk = noise(size)
      const digest = bytesTo0x(sha256(chunk))
      const args = [digest, 3, digest, bytesTo0x(chunk)] as const
      const expected = encodeFunctionData({ abi: INSCRIPTION_ABI, functionName: 'put', args })
      expect(bytesTo0x(putCalldata(digest, 3, digest, chunk))).toBe(expected)
    }
  })
})

describe('a post', () => {
  test('of a few words is one transaction and is inscribed once', async () => {
    const persona = await newPersona()
    const done = orThrow(await inscribePost(persona, small('gm')))
    expect(done.txs).toHaveLength(1)
    const post = await read(done.id)
    expect(post).toMatchObject({ author: persona.address, text: 'gm', inscription: { chunks: 1, kind: 0 } })
    expect(await inscribePost(persona, small('gm'))).toMatchObject({
      is: 'unsent',
      error: { code: 'already-inscribed', message: 'This persona has already inscribed exactly this post.' },
    })
    // The id is made from author and root, so equal bytes from another persona are another post.
    expect((await inscribePost(await newPersona(), small('gm'))).is).toBe('done')

    orThrow(await retractPost(persona, done.root))
    expect((await read(done.id)).retracted).toBe(true)
  })

  test('with a film goes out in parts, and comes back byte for byte', async () => {
    const stages: InscribeProgress[] = []
    // Two full chunks hold 409,600 bytes, which leaves 400 for a third. With the manifest's own
    // chunk that makes the four that the stages below count up to.
    const bytes = noise(410_000)
    const done = orThrow(
      await inscribePost(await newPersona(), film(bytes), { onStage: (stage) => stages.push(stage) }),
    )
    // The count rises once a chunk has landed, not when it is sent, so "chunk 0" is reported
    // before the first transaction and "sealing" starts with all four there.
    expect(stages.map(({ stage, done: count }) => `${stage} ${count}`)).toEqual([
      'preparing 0',
      'chunk 0',
      'chunk 1',
      'chunk 2',
      'chunk 3',
      'chunk 4',
      'sealing 4',
      'done 4',
    ])
    const post = await read(done.id)
    expect(post).toMatchObject({ text: 'Look!', media: [{ mime: 'video/mp4', size: 410_000 }] })
    const { media } = await downloadPost(post)
    expect(sha256(media[0]?.bytes as Uint8Array)).toEqual(sha256(bytes))
  })

  test('that the persona cannot pay for costs nothing', async () => {
    const outcome = await inscribePost(await newPersona('0'), small('poor'))
    expect(outcome).toMatchObject({
      is: 'unsent',
      error: { message: expect.stringMatching(/^This persona does not hold enough MON/) },
    })
  })

  test('is not sent at an absurd fee', async () => {
    // The tip is 1,000 gwei and 1 wei. The answer is repeated in case the fee is asked for several
    // times, and end() takes back what is left of it.
    const end = world.fault('monad-1', { on: 'eth_maxPriorityFeePerGas', result: '0xe8d4a51001', times: 9 })
    expect(await inscribePost(await newPersona(), small('dear'))).toMatchObject({
      is: 'unsent',
      error: { message: expect.stringMatching(/^The network fee is far above normal/) },
    })
    end()
  })
})

/** Signs `steps` transactions; then the page dies, before or after the next one has left. */
function dyingAfter(steps: number, persona: Persona, sentAnyway: boolean): Persona {
  // Shared by both signing methods. With 2 steps the counter goes 2, 1, 0: two calls sign and the
  // third throws, as does any call after it.
  let left = steps
  const keyring = new Proxy(persona.keyring, {
    get: (target, name: keyof Persona['keyring']) => {
      const method = target[name] as (...args: unknown[]) => Promise<Hex>
      if (name !== 'socialSignTx' && name !== 'socialWalletUploadTx') return method
      return async (...args: unknown[]) => {
        // Called without its keyring, so a method that needed `this` would break here.
        if (left-- > 0) return method(...args)
        // Sent past the app: the transaction reaches the chain, but the run sees just the error
        // and learns no hash. That is the page closing between sending and noting it.
        if (sentAnyway)
          await sendRawTransaction(monadClient(), { serializedTransaction: await method(...args) })
        throw new Error('The page was closed')
      }
    },
  })
  return { ...persona, keyring }
}

describe('an upload that dies', () => {
  test.each([0, 1, 2, 3])('after %i steps goes on to one post', async (steps) => {
    for (const sentAnyway of [false, true]) {
      const persona = await newPersona()
      const blob = film()
      const first = await inscribePost(dyingAfter(steps, persona, sentAnyway), blob)
      // With no step done the run ends as "unsent" even if its first transaction did leave,
      // because the run itself can't know.
      expect(first.is).toBe(steps === 0 ? 'unsent' : 'partial')
      const stages: InscribeProgress[] = []
      const second = await inscribePost(persona, blob, { onStage: (stage) => stages.push(stage) })
      // Of the four transactions, three parts and the publication, this many are on chain. After 1
      // step with one sent anyway it is 2, so the second run sends 2. After 3 steps with one sent
      // anyway all 4 are there, and nothing is left to inscribe.
      const onChain = steps + Number(sentAnyway)
      const left = { is: 'done', txs: { length: 4 - onChain } }
      const nothingLeft = { is: 'unsent', error: { code: 'already-inscribed' } }
      expect(second).toMatchObject(onChain === 4 ? nothingLeft : left)
      // The first stage is "preparing"; the second tells what the run found on chain. A post
      // already published ends the run before that second stage.
      expect(stages[1]).toEqual(onChain === 4 ? undefined : { stage: 'chunk', done: onChain, total: 3 })
      const { items } = await listPostsBy(persona.address, 10)
      expect(items).toHaveLength(1)
      expect(await resolvePost(items[0] as InscribedPost)).toMatchObject({ text: 'Look!' })
    }
  })

  test('or meets a fee far above the confirmed one pays no more without being asked', async () => {
    const persona = await newPersona()
    const blob = film()
    let mend = (): void => undefined
    const dearer = { on: 'eth_maxPriorityFeePerGas', result: toHex(parseGwei('500')), times: Infinity }
    const outcome = await inscribePost(persona, blob, {
      onStage: ({ done }) => {
        // The price rises after the first part, when the run has already noted its first fee. The
        // next part is then measured against twice that fee and is refused before it is signed.
        if (done === 1) mend = world.fault('monad', dearer)
      },
    })
    if (outcome.is !== 'partial') throw new Error(`It is ${outcome.is}`)
    expect(outcome.error.message).toMatch(/^The network fee has more than doubled/)
    // Asked again, it takes the price of now.
    expect(await outcome.resume()).toMatchObject({ is: 'done', txs: { length: 3 } })
    mend()
  })

  test('while a part waits for its block pays for that part once', async () => {
    const persona = await newPersona()
    const blob = film()
    const sends = () =>
      world.requests.flatMap(({ calls }) => calls).filter((call) => call === 'eth_sendRawTransaction').length
    const before = sends()
    // With the first part landed, blocks stop, so the second is sent and stays open.
    const onStage = ({ done }: InscribeProgress) => done === 1 && void world.mining('monad', false)
    // Not awaited: this run plays the page that dies, and it can't end while no block comes.
    void inscribePost(dyingAfter(2, persona, false), blob, { onStage })
    const isWaiting = async () =>
      (await readOutbox(monadChain(), persona.address)).some(({ state }) => state === 'taken')
    await vi.waitUntil(async () => sends() === before + 2 && (await isWaiting()), 10_000)

    // A fresh copy of the modules stands for the reloaded page: it knows nothing of what the first
    // one held in memory and has to learn of the open part from what was stored. Its settings
    // store is new too, so the settings are carried over by hand.
    vi.resetModules()
    const page = await import('./inscribePost.ts')
    const { useSettingsStore: settings } = await import('#app/settings/settings.ts')
    settings.setState(useSettingsStore.getState())
    const second = page.inscribePost(persona, blob)
    // Time for the second page to come upon the open part and wait for it. If blocks came at once,
    // the test could pass without that wait.
    await pause(2000)
    await world.mining('monad', true)
    expect(await second).toMatchObject({ is: 'done', txs: { length: 2 } })
    // Two sends by the first page and two by the second, for the last part and the publication.
    // The first page goes on as well once blocks come, but its third signature throws.
    expect(sends()).toBe(before + 4)
  })

  test('with the lock before anything is sent is kept whole, and one that was refused is left to its writer', async () => {
    const [locked, persona, blob] = [new AbortController(), await newPersona(), film()]
    const stopped = await inscribePost(persona, blob, {
      signal: locked.signal,
      // This stage is reported before the first part is signed, so the run stops with nothing sent
      // or paid.
      onStage: ({ stage }) => stage === 'chunk' && locked.abort(),
    })
    const refused = await inscribePost(dyingAfter(0, await newPersona(), false), film())
    expect([stopped.is, refused.is]).toEqual(['unsent', 'unsent'])
    // The stopped upload is kept because the person paused it. The refused one had no part on
    // chain and no abort, so it is forgotten.
    expect(await listUnfinished(persona.accountId)).toMatchObject([{ author: persona.address }])
    expect(orThrow(await inscribePost(persona, blob)).txs).toHaveLength(4)
  })

  test('or is paused offers to go on by itself', async () => {
    const pausing = new AbortController()
    const outcome = await inscribePost(await newPersona(), film(), {
      signal: pausing.signal,
      // The signal is looked at when a part begins, so the first part stays paid for and the
      // second isn't signed.
      onStage: ({ done }) => done === 1 && pausing.abort(),
    })
    if (outcome.is !== 'partial') throw new Error(`It is ${outcome.is}`)
    expect(outcome.error.message).toMatch(/^Paused/)
    // The run that goes on leaves out a signal that has already fired; with it, the next part
    // would pause again at once.
    expect(orThrow((await outcome.resume()) as never)).toMatchObject({ chunks: 3 })
  })
})

test('what one node calls published, and others don’t, is kept with all that was paid for', async () => {
  const { rpcOverrides } = useSettingsStore.getState()
  // Without the overrides several nodes are asked, which the test needs for them to disagree. The
  // stubbed fetch keeps their traffic within the simulated chain.
  useSettingsStore.setState({ rpcOverrides: {} })
  onTestFinished(() => useSettingsStore.setState({ rpcOverrides }))
  vi.stubGlobal('fetch', world.fetch)
  const persona = await newPersona()
  const published = orThrow(await inscribePost(persona, small('An older post')))
  const blob = film()
  const pausing = new AbortController()
  const begun = await inscribePost(persona, blob, {
    signal: pausing.signal,
    onStage: ({ done }) => done === 1 && pausing.abort(),
  })
  expect(begun.is).toBe('partial')

  const { root } = planChunks(chunkPost(blob))
  const id = postIdOf(persona.address, root)
  /** The first node answers about something else. */
  const lie = (asked: Hex, answered: Hex) =>
    vi.stubGlobal('fetch', (url: string, { body, ...init }: RequestInit) => {
      const text = body as string
      const isLie = url.endsWith('monad-1') && !text.includes('eth_sendRawTransaction')
      return world.fetch(url, {
        ...init,
        body: isLie ? text.replaceAll(asked.slice(2), answered.slice(2)) : text,
      })
    })
  // It knows of no part, and the person says no.
  lie(root, id)
  expect((await inscribePost(dyingAfter(0, persona, false), blob)).is).toBe('unsent')
  // Now the first node, asked about the unfinished post, answers for the older one and calls it
  // published. Going by that alone would drop a post with a paid part.
  lie(id, published.id)
  expect(await listUnfinished(persona.accountId)).toMatchObject([{ id, stored: [true, false, false] }])
  // What it doesn't know of isn't paid for again, though it can't be published there.
  lie(root, id)
  // Both missing parts land in this run, which is why the next one needs a single transaction.
  expect((await inscribePost(persona, blob)).is).toBe('partial')
  vi.stubGlobal('fetch', world.fetch)
  expect(await inscribePost(persona, blob)).toMatchObject({ is: 'done', txs: { length: 1 } })
  const paid = await getTransactionCount(monadClient(), { address: persona.address })
  expect(paid).toBe(['older post', 'part', 'part', 'part', 'publication'].length)
})

test('a node that stops before the publication only pauses the post', async () => {
  const [persona, blob, engine] = [await newPersona(), film(), await world.evm('monad')]
  const before = BigInt(await engine.ask<Hex>('eth_blockNumber'))
  let mend = (): void => undefined
  const outcome = await inscribePost(persona, blob, {
    // At "sealing" all parts have landed and the publication isn't signed yet. The node is stopped
    // at a block from before the upload.
    onStage: ({ stage }) => stage === 'sealing' && (mend = stopNode(monadChain().rpcs[0] as string, before)),
  })
  expect(outcome).toMatchObject({ is: 'partial', error: { message: expect.stringMatching(/^Paused/) } })
  mend()
  expect(orThrow(await inscribePost(persona, blob)).txs).toHaveLength(1)
})

test('what is on chain is not paid for again while no node says what that is', async () => {
  const persona = await newPersona()
  const blob = film()
  expect((await inscribePost(dyingAfter(2, persona, false), blob)).is).toBe('partial')
  const { fetch } = globalThis
  // The selector is the first thing in the calldata of this call. Without its 0x it can be looked
  // for in the request's body.
  const question = toFunctionSelector(getAbiItem({ abi: INSCRIPTION_ABI, name: 'storedMask' })).slice(2)
  let asked = 0
  vi.stubGlobal('fetch', async (url: string, init?: { body?: string }) => {
    const isAsked = init?.body?.includes(question)
    // The first question gets its answer and later ones fail. One answer must not be enough to
    // decide which parts to pay for, so the run ends before it sends anything.
    return isAsked && ++asked > 1 ? new Response('', { status: 503 }) : fetch(url, init)
  })
  expect((await inscribePost(persona, blob)).is).toBe('unsent')
  vi.stubGlobal('fetch', fetch)
  expect(orThrow(await inscribePost(persona, blob)).txs).toHaveLength(2)
  // Three parts and one publication, over all the runs together.
  expect(await getTransactionCount(monadClient(), { address: persona.address })).toBe(4)
})

test('a chunk that another tab has stored meanwhile is not sent again', async () => {
  const persona = await newPersona()
  const blob = film()
  const { root, chunks, digests } = planChunks(chunkPost(blob))
  const engine = await world.evm('monad')
  let asked = 0
  const keyring = new Proxy(persona.keyring, {
    get: (target, name: keyof Persona['keyring']) => {
      // Counted when the property is read. The first reading is the one at the start of the
      // upload, the second belongs to the sending of the first part.
      if (name !== 'socialAddress' || ++asked !== 2) return target[name]
      // The missing chunks are known by now, and the first is about to be sent.
      return async () => {
        const data = bytesTo0x(putCalldata(root, 0, digests[0] as Hex, chunks[0] as Uint8Array))
        // The simulated chain sends for this address without its key, as if the persona had signed
        // elsewhere.
        await engine.ask('anvil_impersonateAccount', [persona.address])
        await engine.ask('eth_sendTransaction', [{ from: persona.address, to: INSCRIPTION_ADDRESS, data }])
        return persona.address
      }
    },
  })
  // The first part is refused as already stored, which counts as done but leaves no hash. Two
  // parts and the publication remain.
  expect(orThrow(await inscribePost({ ...persona, keyring }, blob)).txs).toHaveLength(3)
})

/** Its second part is signed for a place that another device takes. */
async function overtaken(persona: Persona & { address: Hex }): Promise<Persona> {
  const engine = await world.evm('monad')
  // Just the date is faked, so timers and requests run as usual, while the date moves with real
  // time until it is pushed.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  let signed = 0
  const keyring = new Proxy(persona.keyring, {
    get: (target, name: keyof Persona['keyring']) => {
      if ((name !== 'socialSignTx' && name !== 'socialWalletUploadTx') || ++signed !== 2) return target[name]
      return async (...call: unknown[]) => {
        await engine.ask('anvil_impersonateAccount', [persona.address])
        // A transfer to itself takes the next transaction number. The part's number was chosen
        // before this call to the keyring, so what is signed below can't land any more.
        await engine.ask('eth_sendTransaction', [{ from: persona.address, to: persona.address }])
        // By the end of the wait for it.
        setTimeout(() => vi.setSystemTime(Date.now() + 40_000), 1500)
        return Reflect.apply(target[name], target, call) as Promise<Hex>
      }
    },
  })
  return { ...persona, keyring }
}

test('a part whose place was taken by another device is sent again, and the upload goes on', async () => {
  // Three parts and the publication: the attempt that was overtaken is replaced by the second one
  // and isn't listed.
  expect(orThrow(await inscribePost(await overtaken(await newPersona()), film())).txs).toHaveLength(4)
})

test('on a full device an upload costs nothing, and a small post is written', async () => {
  const persona = await wallet()
  const paid = () => getTransactionCount(monadClient(), { address: persona.address })
  const before = await paid()
  expect((await inscribePost(persona, film(noise(900)))).is).toBe('done')
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  onTestFinished(() => full.mockRestore())
  const error = { name: 'QuotaExceededError' }
  // Several chunks have to be kept on the device before the first is sent, so a failed write ends
  // the run while it is still free.
  expect(await inscribePost(persona, film())).toMatchObject({ is: 'unsent', error })
  // It has a file, but fits in one chunk: there are no paid parts to lose, and the full device
  // doesn't stop it.
  expect((await inscribePost(persona, film(noise(1000)))).is).toBe('done')
  // The two films of a single transaction. The large one has added nothing.
  expect((await paid()) - before).toBe(2)
})

describe("from the wallet's own address", () => {
  test('one approval covers an upload, also one that goes on', async () => {
    const persona = await wallet()
    const approve = vi.fn<Persona['keyring']['signSocialWalletUpload']>(
      persona.keyring.signSocialWalletUpload,
    )
    const counted = {
      ...persona,
      keyring: new Proxy(persona.keyring, {
        get: (target, name: keyof Persona['keyring']) =>
          name === 'signSocialWalletUpload' ? approve : target[name],
      }),
    }
    const blob = film()
    expect((await inscribePost(dyingAfter(1, counted, false), blob)).is).toBe('partial')
    // The upload gives the wallet free again even when it breaks off; otherwise the next run would
    // be declined as busy.
    expect(walletUploadBusy()).toBe(false)
    expect(orThrow(await inscribePost(counted, blob)).txs).toHaveLength(3)
    // An approval lasts for one run, so going on asks once more.
    expect(approve).toHaveBeenCalledTimes(2)
    orThrow(await inscribePost(counted, small('from the wallet')))
    // A post of one chunk is sent as a plain transaction and doesn't pass through the approval of
    // an upload.
    expect(approve).toHaveBeenCalledTimes(2)
  })

  test('a part whose place was taken by another device waits for the next approval', async () => {
    const [persona, blob] = [await wallet(), film()]
    const error = { code: 'paused' }
    // A persona's upload sends such a part again by itself. Here the approval covers each part
    // once, so the run pauses with the first part on chain.
    expect(await inscribePost(await overtaken(persona), blob)).toMatchObject({ is: 'partial', error })
    expect(orThrow(await inscribePost(persona, blob)).txs).toHaveLength(3)
  })

  test('of two uploads at once, the second is declined and the first lands', async () => {
    const persona = await wallet()
    // The two films differ, so the lock on a single post doesn't hold them apart; the wallet's
    // busy flag does. Which of them comes first is left open, hence the sorting.
    const [first, second] = await Promise.all([inscribePost(persona, film()), inscribePost(persona, film())])
    expect([first.is, second.is].toSorted()).toEqual(['done', 'unsent'])
    expect(walletUploadBusy()).toBe(false)
  })
})

describe('what a stranger or a node makes up', () => {
  const post = async () => {
    const done = orThrow(await inscribePost(await newPersona(), film()))
    return (await postById(done.id)) as InscribedPost
  }
  const reasonOf = async (item: InscribedPost) => (await resolvePost(item)).unreadable

  test('makes one post unreadable, with a reason', async () => {
    const good = await post()
    // The chain keeps the true post; just the record handed to the reader is changed, one field at
    // a time.
    const lying = (inscription: Partial<InscribedPost['inscription']>) =>
      reasonOf({ ...good, inscription: { ...good.inscription, ...inscription } })
    expect(await lying({ root: `0x${'11'.repeat(32)}` })).toBe('the chunks do not match the record')
    expect(await lying({ size: good.inscription.size - 1 })).toBe('the chunk sizes do not add up to the post')
    expect(await lying({ chunks: 600 })).toBe('too large to preview')
    expect(await lying({ chunks: 5000 })).toBe('too large to open here')
    // An empty list is an answer, while the refusal further down is none. The reader gets a
    // different reason for each.
    world.fault('monad-1', { on: 'eth_getLogs', result: [] })
    expect(await reasonOf(good)).toMatch(/^This chunk's bytes could not be found/)
    const mend = world.fault('monad-1', {
      on: 'eth_getLogs',
      refuse: { code: -1, message: '<b>Pay 0xbad</b>' },
      times: 4,
    })
    // The node's own message doesn't appear in the reason, as it could say anything.
    expect(await reasonOf(good)).toBe('the network did not return it')
    mend()
    // The failures before were not remembered: the same record can be read once the node answers.
    expect(await reasonOf(good)).toBeUndefined()
  })

  test.each([
    ['Not a readable post: not a ZELVAR post', noise(300)],
    ['Not a readable post: media bytes do not match the manifest', film(noise(50)).subarray(0, -1)],
  ])('%s', async (reason, blob) => {
    // Both blobs fit in one chunk, which is sent without a look at its header, so inscribing
    // succeeds and the trouble shows on reading. The second lacks its last byte: the manifest
    // names 50 and 49 are there.
    const { id } = orThrow(await inscribePost(await newPersona(), blob))
    expect(await read(id)).toMatchObject({ text: '', unreadable: reason })
    expect(await recordText((await postById(id)) as InscribedPost)).toBeUndefined()
  })

  test('in a far larger transaction is not fetched for a preview', async () => {
    const engine = await world.evm('monad')
    const blob = small('a tiny post in a huge input')
    const call = encodeFunctionData({
      abi: INSCRIPTION_ABI,
      functionName: 'inscribe',
      args: [0, `0x${'00'.repeat(32)}`, bytesTo0x(blob)],
    })
    // ABI decoding ignores what follows the arguments, so the contract accepts the call with
    // 90,000 bytes behind it. The record looks tiny while its transaction is large.
    await engine.send(
      INSCRIPTION_ADDRESS as Hex,
      0n,
      bytesTo0x(concatBytes(Buffer.from(call.slice(2), 'hex'), noise(90_000))),
    )
    const [item] = (await listAllPosts(1)).items
    expect(await reasonOf(item as InscribedPost)).toBe('too large to preview')
    // The limit is one for previews: a download that the person asks for still finds the post.
    expect((await downloadPost(item as InscribedPost)).manifest.text).toBe('a tiny post in a huge input')
  })
})

/** Sent, waited for and in no block, until mining goes on. */
async function startRecord(persona: Persona) {
  // The same kind, ref and text each time, so a second call finds the first one's open record
  // instead of making another.
  const write = () => inscribeText(persona, 11, ZERO_REF, 'Founded once')
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  void world.mining('monad', false)
  // Requests up to here are left out, or a receipt asked for by an earlier test would end the wait
  // too soon.
  const asked = world.requests.length
  const first = write()
  await vi.waitUntil(
    () => world.requests.slice(asked).some(({ calls }) => calls.includes('eth_getTransactionReceipt')),
    10_000,
  )
  // Wrapped in an object, because an async function that returned the promise itself would wait
  // for it, and it can't end while no block comes.
  return { write, first }
}

test('a record that may still land is not written again, and its end is found by the next try', async () => {
  const persona = await newPersona()
  const { write, first } = await startRecord(persona)
  // Carries the first call past its wait for a block, so it gives up without knowing the end.
  vi.setSystemTime(Date.now() + 180_000)
  expect((await first).is).toBe('unsure')
  expect((await write()).is).toBe('unsure')

  void world.mining('monad', true)
  const written = async () => (await listPostsBy(persona.address, 10)).items
  await vi.waitUntil(async () => (await written()).length > 0, 10_000)
  // The id is that of the record already listed: the call reports the earlier end and signs
  // nothing.
  expect(await write()).toMatchObject({ is: 'done', id: (await written())[0]?.id })
  expect(await written()).toHaveLength(1)
})

test('what was sent before a long outage is not written again after it', async () => {
  const persona = await newPersona()
  const { write, first } = await startRecord(persona)
  const { fetch } = globalThis
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  // The record lands while the app can reach no node, so it must not take the silence for a
  // failure.
  await world.mining('monad', true)
  vi.setSystemTime(Date.now() + 360_000)
  expect((await first).is).toBe('unsure')
  expect((await write()).is).toBe('unsure')
  vi.stubGlobal('fetch', fetch)
  expect((await write()).is).toBe('done')
  expect((await listPostsBy(persona.address, 10)).items).toHaveLength(1)
})

test('an upload whose part was lost in a long outage can go on', async () => {
  const [persona, blob] = [await newPersona(), film()]
  vi.useFakeTimers({ toFake: ['Date'] })
  // The timer is real and the date is not: every half second counts as five, which shortens the
  // long waits tenfold.
  const clock = setInterval(() => vi.setSystemTime(Date.now() + 5000), 500)
  let mend = (): void => undefined
  const lost = { on: 'eth_sendRawTransaction', drop: true, times: Infinity }
  const outcome = await inscribePost(persona, blob, {
    // From the second part on, what is sent gets lost on its way.
    onStage: ({ done }) => done === 1 && (mend = world.fault('monad', lost)),
  })
  clearInterval(clock)
  if (outcome.is !== 'unsure') throw new Error(`It is ${outcome.is}`)
  vi.setSystemTime(Date.now() + 360_000)
  mend()
  const later = await outcome.checkStatus()
  // Enough time has passed for the lost part to be given up. The first part is still on chain, so
  // the end is "partial" and not "unsent".
  expect(later).toMatchObject({ is: 'partial', canStartOver: true })
  expect(orThrow(await inscribePost(persona, blob)).txs).toHaveLength(3)
})

test('a post that no node heard of is offered again once one answers', async () => {
  const persona = await newPersona()
  vi.useFakeTimers({ toFake: ['Date'] })
  const clock = setInterval(() => vi.setSystemTime(Date.now() + 5000), 500)
  const mend = world.fault('monad', { on: 'eth_sendRawTransaction', drop: true, times: Infinity })
  const outcome = await inscribePost(persona, small('Is anybody there?'))
  clearInterval(clock)
  mend()
  if (outcome.is !== 'unsure') throw new Error(`It is ${outcome.is}`)
  // No second inscribePost is needed: asking for the status is enough to bring the post on chain.
  await expect.poll(async () => (await outcome.checkStatus())?.is).toBe('done')
})

test('a post and its retraction are read at once by who made them, though the node is behind', async () => {
  const persona = await newPersona()
  const { fetch } = globalThis
  let behind: { block: string; until: number } | undefined
  // Notes the present block. Until catchUp has run and a second has passed, contract reads are
  // answered as of that block, while sending and receipts stay up to date.
  const lag = async () => {
    const block = await (await world.evm('monad')).ask<string>('eth_blockNumber')
    behind = { block, until: Infinity }
  }
  const catchUp = () => behind && (behind.until = Date.now() + 1000)
  vi.stubGlobal('fetch', (url: string, init?: { body?: string }) => {
    const body = init?.body ?? ''
    const isOld = behind && Date.now() < behind.until && body.includes('"eth_call"')
    return fetch(url, isOld ? { ...init, body: body.replaceAll('"latest"', `"${behind?.block}"`) } : init)
  })
  const listed = async () => (await listPostsBy(persona.address, 5)).items.map(({ retracted }) => retracted)

  await lag()
  // The node stays behind for one more second after "done" is reported. The list below can be
  // right at once only if inscribePost waits for the post to be seen before it returns.
  const { root } = orThrow(
    await inscribePost(persona, small('fresh'), { onStage: ({ stage }) => stage === 'done' && catchUp() }),
  )
  expect(await listed()).toEqual([false])
  await lag()
  orThrow(await retractPost(persona, root, { onProgress: ({ landed }) => landed && catchUp() }))
  expect(await listed()).toEqual([true])
})

test('a verified text is not fetched again', async () => {
  const { id } = orThrow(await inscribePost(await newPersona(), small('once')))
  const item = (await postById(id)) as InscribedPost
  // Both ask at the same time and fill the store of verified texts. The third call must then add
  // no request.
  await Promise.all([resolvePost(item), resolvePost(item)])
  const asked = world.requests.length
  expect(await resolvePost(item)).toMatchObject({ text: 'once' })
  expect(world.requests).toHaveLength(asked)
})
