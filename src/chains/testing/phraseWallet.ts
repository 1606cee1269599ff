import { onTestFinished } from 'vitest'

import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'
import { createWorld, type WorldOptions } from '#world/world.ts'

/** The test phrase's key ring and first two accounts, on a world of their own that closes with the test. */
export async function phraseWallet(options?: WorldOptions) {
  const [world, keyring, context] = await Promise.all([createWorld(options), fakeKeyring(), testContext()])
  onTestFinished(world.close)
  const [account, friend] = context.accounts()
  if (!account || !friend) throw new Error('The test wallet needs two accounts.')
  return { world, friend, account, payer: { account, keyring, fetch: world.fetch } }
}
