/*
 * Sets up a world with the `social` feature and any others asked for, sends the monad RPC to it,
 * and hands out funded personas that share one keyring. The settings store is global, so a later
 * call points the RPC at its own world.
 */
import type { Hex } from 'viem'

import { useSettingsStore } from '#app/settings/settings.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { FeatureName } from '#world/features.ts'
import { type World, createWorld } from '#world/world.ts'

const ACCOUNTS = ['hd:w1:0', 'hd:w1:1'] as const

/** The social contracts on a local Monad, and a wallet whose personas have MON. Import 'fake-indexeddb/auto' first. */
export async function socialWorld(...more: readonly FeatureName[]) {
  const world: World = await createWorld({ with: ['social', ...more] })
  useSettingsStore.setState({ rpcOverrides: { monad: `${(await world.listen()).origin}/x/monad-1` } })
  const keyring = await fakeKeyring()
  let used = 0

  const funded = async (accountId: string, persona: number, mon: string) => {
    const writer: Persona = { keyring, accountId, persona }
    const address: Hex = await personaAddress(writer)
    // An amount of '0' skips the transfer, for a test that needs an address without MON.
    if (mon !== '0') await world.fund('monad', address, mon)
    return { ...writer, address }
  }
  return {
    world,
    keyring,
    /** One that no other test has used. */
    newPersona: (mon = '50') => {
      const number = used++
      // Sixteen personas to an account: numbers 0 to 15 are personas of `hd:w1:0`, and number 16
      // is persona 0 of `hd:w1:1`. That gives room for 32 in one world.
      return funded(ACCOUNTS[Math.floor(number / 16)] ?? '', number % 16, mon)
    },
    wallet: (mon = '50') => funded(ACCOUNTS[0], WALLET_PERSONA, mon),
  }
}
