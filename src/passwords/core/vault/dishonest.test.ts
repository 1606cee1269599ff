// What somebody may try who runs a changed client: a member, one who was removed, or a stranger.

import { expect, test } from 'vitest'

import { entrySealKey, folderBucket, monthOf } from '#passwords/core/keys/buckets.ts'
import { openEnvelope, sealEnvelope } from '#passwords/core/keys/envelope.ts'
import { currentEpoch } from '#passwords/core/sharing/folder.ts'
import { folderOf, rng, start } from '#passwords/core/testing/sharedFolder.ts'
import { NOW, testVault, titlesOf } from '#passwords/core/testing/testVault.ts'

test("copies that somebody who is removed makes of another member's save don't turn it into a late one", async () => {
  const { chain, link, alice, folder, invite } = await start()
  const [bob, carol] = [await invite('bob'), await invite('carol')]
  await carol.publishCard()
  await bob.sync()
  await carol.put(folder, { title: 'c' })
  const epoch = currentEpoch(folderOf(bob))
  const [bucket, key] = [folderBucket(folder, epoch, monthOf(NOW)), entrySealKey(folder, epoch)]
  let posts = 0
  link.post = async (items) => {
    const posted = await chain.post(items)
    // Anybody can see the announcement land.
    if (posts++ === 0)
      for (const { payload } of chain.logs.filter((log) => log.bucket === bucket)) {
        const plain = openEnvelope(key, bucket, payload)
        if (plain) await chain.post([{ bucket, payload: sealEnvelope(key, bucket, plain, rng) }])
      }
    return posted
  }
  await alice.revoke(folder, bob.me)
  for (const vault of [alice, carol, testVault('alice', chain)]) {
    await vault.sync()
    expect(titlesOf(vault)).toEqual(['a', 'b', 'c'])
  }
})
