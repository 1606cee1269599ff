import { randomBytes } from '@noble/hashes/utils.js'

import { base64ToBytes } from '#lib/encoding/base64.ts'
import { type Hex, bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { deriveVaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import { type MemoryChain, memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { searchEntries } from '#passwords/core/tools/searchEntries.ts'
import { KovraVault } from '#passwords/core/vault/KovraVault.ts'
import { KovraController } from '#passwords/session/KovraController.ts'
import type { RelayPostRequest } from '#passwords/session/posting/relayRequest.ts'
import { testPlatform } from '#passwords/testing/testPlatform.ts'

import { ratio } from './ratio.ts'

const [root, cacheKey] = [randomBytes(32), randomBytes(32)]
const open = () => new KovraVault(deriveVaultKeys(root), memoryChain(), { now: Date.now, rng: randomBytes })

/** What an unlock does before it shows the list: the keys, the local copy, the order. */
async function unlockOf(items: number) {
  const vault = open()
  const folder = await vault.createFolder('Personal')
  for (let at = 0; at < items; at++) {
    const site = bytesToHex(randomBytes(6))
    const password = bytesToHex(randomBytes(10))
    await vault.put(folder, {
      title: site,
      urls: [`https://${site}.example`],
      username: `ann+${at}`,
      password,
    })
  }
  const localCopy = bytesToHex(vault.snapshot(cacheKey))
  return () => {
    const unlocked = open()
    unlocked.restore(cacheKey, hexToBytes(localCopy))
    return unlocked.list()
  }
}

const [small, large] = [await unlockOf(500), await unlockOf(5000)]
const listed = large()
const FRAME_MS = 16

const [POST_MS, LOOK_MS, TWO_MINUTES_MS] = [800, 100, 120_000]

/** A device whose relay takes 0.8 seconds for each post, and its node 0.1 for each look. */
async function slowDevice(chain: MemoryChain) {
  const later =
    <Args extends unknown[], Answer>(ask: (...args: Args) => Promise<Answer>) =>
    async (...args: Args) => {
      await pause(LOOK_MS)
      return ask(...args)
    }
  const { blockCount, blockCounts, finalizedBlock, read, post } = chain
  const fetchFn: Fetch = async (_, init) => {
    await pause(POST_MS)
    const { items } = JSON.parse(init?.body as string) as RelayPostRequest
    const posts = items.map((item) => ({
      bucket: item.bucket as Hex,
      payload: base64ToBytes(item.payload),
    }))
    return Response.json(await post(posts))
  }
  const node = {
    post,
    blockCount: later(blockCount),
    blockCounts: later(blockCounts),
    finalizedBlock: later(finalizedBlock),
    read: later(read),
  }
  const { platform } = testPlatform()
  const controller = new KovraController(platform, { chain: node, relay: true, fetchFn, syncEveryMs: 0 })
  await controller.start()
  const { words, confirmIndex } = await controller.beginSetup({ unlock: 'device' })
  await controller.saveKit()
  controller.confirmWord(words?.[confirmIndex] ?? '')
  await controller.completeSetup()
  await controller.sync()
  return controller
}

/** How much of two minutes it takes to import 300 logins, and then to share them. */
async function longJobs(): Promise<readonly [number, number]> {
  const chain = memoryChain()
  const [ann, bob] = [await slowDevice(chain), await slowDevice(chain)]
  const folderId = ann.getState().folders[0]?.id ?? ''
  const rows = Array.from({ length: 300 }, (_, at) => `site ${at},ann,secret ${at}`)
  const preview = ann.previewImport(['name,username,password', ...rows].join('\n'))
  const begun = performance.now()
  const { saved } = await ann.runImport(preview, { folderId })
  const imported = performance.now()
  await ann.shareFolder(folderId, bob.myCard().card, 'write')
  const shared = performance.now()
  if (saved < rows.length) throw new Error(`only ${saved} logins were imported`)
  return [(imported - begun) / TWO_MINUTES_MS, (shared - imported) / TWO_MINUTES_MS]
}

function frame(): void {
  for (const end = performance.now() + FRAME_MS; performance.now() < end;);
}

export const bench = async () => {
  const ratios = {
    'unlock 5,000 passwords against 500 (at most 12)': await ratio(large, small, 7),
    'a key press in the search of 5,000 passwords against one frame (at most 1)': await ratio(
      () => searchEntries(listed, 'Ann+4'),
      frame,
    ),
  }
  const [importing, sharing] = await longJobs()
  return {
    ...ratios,
    'the import of 300 passwords against two minutes (at most 1)': importing,
    'sharing them against two minutes (at most 1)': sharing,
  }
}
