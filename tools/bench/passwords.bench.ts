import { randomBytes } from '@noble/hashes/utils.js'

import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { deriveVaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { searchEntries } from '#passwords/core/tools/searchEntries.ts'
import { KovraVault } from '#passwords/core/vault/KovraVault.ts'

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

function frame(): void {
  for (const end = performance.now() + FRAME_MS; performance.now() < end;);
}

export const bench = async () => ({
  'unlock 5,000 passwords against 500 (at most 12)': await ratio(large, small, 7),
  'a key press in the search of 5,000 passwords against one frame (at most 1)': await ratio(
    () => searchEntries(listed, 'Ann+4'),
    frame,
  ),
})
