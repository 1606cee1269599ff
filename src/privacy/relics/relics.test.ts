/*
 * Takes NFTs through sealing, passing, handing over by key and release, between two accounts in
 * one test world. The tests share that world and run in order: the slots used by the first decide
 * which slots the second expects. Faults put into the network show that a lost answer isn't taken
 * for a failed call.
 */
import 'fake-indexeddb/auto'

import type { Hex } from 'viem'
import { afterAll, expect, test, vi } from 'vitest'

import { cindreval } from '#config/deployment/relics.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { deriveRelicSecret } from '#core/privacy/relics/relicSecrets.ts'
import type { MonadSender } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { passRelic, releaseRelic } from './moveRelic.ts'
import { claimRelic, type FoundRelic, lookUpRelicKey, prepareHandOver } from './relicKeys.ts'
import { type HeldRelic, nextReceiveCode, scanRelics } from './scanRelics.ts'
import { heldUnits, sealNft } from './sealNft.ts'
import { verifyVault } from './vault.ts'

const world = await createWorld({ with: ['relics'] })
// Requests made through the global `fetch` reach the test world and no real node.
vi.stubGlobal('fetch', world.fetch)
afterAll(() => world.close())

const { figures, prints, vault } = world.feature('relics')
const [figure, print, box] = await Promise.all([figures(), prints(), vault()])
const keyring = await fakeKeyring()
const accounts = (await keyring.state()).accounts as [WalletAccount, WalletAccount]
const [mira, noah] = accounts.map((account): MonadSender => ({ account, keyring })) as [
  MonadSender,
  MonadSender,
]
const addressOf = ({ account }: MonadSender) => account.evmAddress as Hex
const rootOf = async (sender: MonadSender) => (await confidentialV2Keys(sender)).secret
const heldBy = async (sender: MonadSender) => (await scanRelics(await rootOf(sender))).relics
/**
 * A scan gives slot and branch but no secret. The secret is derived again from the account's root,
 * so the three together are enough to move a relic.
 */
const inHand = async (sender: MonadSender, { relicId, slot, branch }: HeldRelic) => ({
  relicId,
  secret: deriveRelicSecret(await rootOf(sender), slot, branch),
})
// Both accounts need MON, since each move pays the vault's fee as well as gas.
for (const sender of [mira, noah]) await world.fund('monad', addressOf(sender), '20')

test('an NFT is sealed, passed on by a receive code and released, though every answer is lost', async () => {
  await figure.write('mint', [addressOf(mira)])
  const token = { collection: figure.address, id: 1n }
  // The transaction goes out but its answer is lost. The call must find out by itself that it
  // landed, and still report the relic.
  world.fault('monad', FAULTS.sentThenDropped)
  expect(await sealNft(mira, token)).toMatchObject({ relic: { slot: 0, branch: 'slot', amount: 0n } })
  // The first call did seal the token, so a second try finds it gone from the account and sends
  // nothing.
  expect(await sealNft(mira, token)).toMatchObject({ is: 'unsent', error: { code: 'not-held' } })
  const [sealed] = (await heldBy(mira)) as [HeldRelic]

  const { code } = await nextReceiveCode(await rootOf(noah))
  // One character too many ends as "unsent". The relic stays with `mira`, who passes it on with
  // the right code below.
  expect(await passRelic(mira, await inHand(mira, sealed), `${code}0`)).toMatchObject({ is: 'unsent' })
  world.fault('monad', FAULTS.sentThenDropped)
  expect(await passRelic(mira, await inHand(mira, sealed), code)).toMatchObject({ is: 'done' })
  expect(await heldBy(mira)).toEqual([])
  // What the person might press again finds out before a second proof.
  expect(await passRelic(mira, await inHand(mira, sealed), code)).toMatchObject({
    is: 'unsent',
    error: { code: 'relic-moved' },
  })
  // The code for slot 0 has been used, so the next one is for slot 1.
  expect((await nextReceiveCode(await rootOf(noah))).slot).toBe(1)

  const [received] = (await heldBy(noah)) as [HeldRelic]
  // Slot 0 again, as for `mira`, but in the branch of receive codes: the two branches count their
  // slots separately.
  expect(received).toMatchObject({ slot: 0, branch: 'recv' })
  world.fault('monad', FAULTS.sentThenDropped)
  expect(await releaseRelic(noah, await inHand(noah, received), addressOf(noah))).toMatchObject({
    is: 'done',
  })
  expect(await figure.read('ownerOf', [1n])).toBe(addressOf(noah))
})

test('prints are sealed whole, and a key carries them to whoever claims it first', async () => {
  await print.write('mint', [addressOf(mira), 7n, 3n])
  const token = { collection: print.address, id: 7n }
  // Reads how many units the account holds, so that all 3 are sealed as one relic.
  const amount = await heldUnits(addressOf(mira), token)
  await sealNft(mira, { ...token, amount })
  const [relic] = (await heldBy(mira)) as [HeldRelic]
  // The slot of the figure that has left is never used again.
  expect(relic).toMatchObject({ slot: 1, amount: 3n })

  const { key, commit } = prepareHandOver(relic.relicId)
  // The key exists before the relic moves to it, and until `commit` it finds nothing: the relic
  // still has its old tag.
  expect(await lookUpRelicKey(key)).toBeNull()
  expect(await commit(mira, await inHand(mira, relic))).toMatchObject({ is: 'done' })
  // A key may come back in capitals, with spaces or a line break around it, and must still be
  // read.
  const found = (await lookUpRelicKey(` ${key.toUpperCase()}\n`)) as FoundRelic
  expect(await claimRelic(noah, found)).toMatchObject({ is: 'done' })
  // `found` is out of date by now. `claimRelic` reads the relic again and sees another tag, so it
  // ends before a proof is made.
  expect(await claimRelic(mira, found)).toMatchObject({ is: 'unsent', error: { code: 'relic-moved' } })

  const [claimed] = (await heldBy(noah)) as [HeldRelic]
  await releaseRelic(noah, await inHand(noah, claimed), addressOf(noah))
  // All 3 units come out together, and the vault keeps none.
  expect(await heldUnits(addressOf(noah), token)).toBe(3n)
  expect(await heldUnits(cindreval as Hex, token)).toBe(0n)
  expect(await box.read('relic', [relic.relicId])).toMatchObject({ tag: 0n })
})

test('an outage isn’t taken for a version without the vault', async () => {
  // The fault lasts until `end()` is called, so no number of retries gets past it. `verifyVault`
  // has to throw here, as `false` would say that the vault is a different one.
  const end = world.fault('monad', { ...FAULTS.busy, times: Infinity })
  await expect(verifyVault()).rejects.toThrow(/503|HTTP/)
  end()
  expect(await verifyVault()).toBe(true)
})
