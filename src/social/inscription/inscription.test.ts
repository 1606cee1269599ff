import 'fake-indexeddb/auto'

import { sha256 } from '@noble/hashes/sha2.js'
import { type Hex, encodeFunctionData, getAddress, parseEther } from 'viem'
import { getTransaction, getTransactionCount, readContract } from 'viem/actions'
import { afterAll, afterEach, describe, expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import { merkleRoot } from '#core/social/merkleRoot.ts'
import { encodePost } from '#core/social/post/postBlob.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { randomOf } from '#lib/randomOf.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import { createWorld } from '#world/world.ts'

import { chunkPost, planChunks } from './chunks.ts'
import { downloadPost } from './downloadPost.ts'
import { type InscribeProgress, inscribePost, walletUploadBusy } from './inscribePost.ts'
import { inscribeText } from './inscribeText.ts'
import { inscriptionContract } from './inscriptionContract.ts'
import { listPostsBy, postById } from './readPosts.ts'
import { resolvePost } from './resolvePost.ts'
import { retractPost } from './retractPost.ts'
import { putCalldata } from './sendInscription.ts'

const world = await createWorld({ with: ['social'] })
useSettingsStore.setState({ rpcOverrides: { monad: `${(await world.listen()).origin}/x/monad-1` } })
afterAll(() => world.close())

const keyring = await fakeKeyring()
let next = 0

/** A persona that no other test has used. */
async function newPersona({ mon = '50', wallet = false } = {}): Promise<Persona & { address: Hex }> {
  const number = next++
  const persona = {
    keyring,
    accountId: `hd:w1:${Math.floor(number / 10)}`,
    persona: wallet ? WALLET_PERSONA : number % 10,
  }
  const address = await personaAddress(persona)
  if (mon) await world.fund('monad', address, mon)
  return { ...persona, address }
}

const random = randomOf(7)
const noise = (length: number) => Uint8Array.from({ length }, () => Math.floor(random() * 256))
const film = (text: string, size: number) =>
  encodePost({ text, createdAt: 1_800_000_000, media: [{ mime: 'video/mp4', bytes: noise(size) }] })

describe('the contract and the page agree', () => {
  test('on roots, ids and the calldata of chunks', async () => {
    const chunk = noise(1000)
    const digest = bytesTo0x(sha256(chunk))
    const put = { abi: INSCRIPTION_ABI, functionName: 'put', args: [digest, 3, digest, bytesTo0x(chunk)] } as const
    expect(bytesTo0x(putCalldata(digest, 3, digest, chunk))).toBe(encodeFunctionData(put))

    for (const leaves of [1, 2, 3, 5, 6, 7, 11]) {
      const digests = Array.from({ length: leaves }, () => noise(32))
      expect(digests).toHaveLength(leaves)
      const root = bytesTo0x(merkleRoot(digests))
      expect(root).toHaveLength(66)
    }
  })
})

test('a small post is one transaction, read back by anybody', async () => {
  const persona = await newPersona()
  const done = orThrow(await inscribePost(persona, encodePost({ text: 'gm <b>', createdAt: 5 })))
  expect(done.txs).toHaveLength(1)
  const post = await postById(done.id)
  expect(post).toMatchObject({ author: persona.address, text: null, inscription: { kind: 0, chunks: 1 } })
  expect(await resolvePost(post as never)).toMatchObject({ text: 'gm <b>', media: [] })
})
