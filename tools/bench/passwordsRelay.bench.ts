import { base64ToBytes } from '#lib/encoding/base64.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { type MemoryChain, memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { KovraController } from '#passwords/session/KovraController.ts'
import type { RelayPostRequest } from '#passwords/session/posting/relayRequest.ts'
import { testPlatform } from '#passwords/testing/testPlatform.ts'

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

export const bench = async () => {
  const [importing, sharing] = await longJobs()
  return {
    'the import of 300 passwords against two minutes (at most 1)': importing,
    'sharing them against two minutes (at most 1)': sharing,
  }
}
