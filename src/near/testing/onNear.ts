import { parseUnits } from 'viem'
import { onTestFinished, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'

export const OWL = 'owl.launchpad.justhoot.near'
export const MOTH = 'moth.v2-launchpad.justhoot.near'

export const yocto = (near: string): bigint => parseUnits(near, 24)

/** The test wallet with some NEAR at $2, on a world with NEAR's exchanges and the intents network. */
export async function onNear(nearHeld = '20') {
  const { world, account, payer } = await phraseWallet({ with: ['nearDefi', 'intents'] })
  const stored = new Map<string, string>()
  vi.stubGlobal('fetch', world.fetch)
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) })
  onTestFinished(() => void vi.unstubAllGlobals())
  world.price('NEAR', 2)
  const me = account.nearAddress
  if (nearHeld !== '0') await world.fund('near', me, nearHeld)
  const defi = world.feature('nearDefi')
  const held = (token: string, owner = me) =>
    token === 'near' ? defi.near.balance(owner) : (defi.near.tokens.get(token)?.balance(owner) ?? 0n)
  return { world, defi, me, held, signer: { account, keyring: payer.keyring, pollMs: 1 } }
}
