/*
 * Checks that the form of an address alone decides which networks send it money. A stand-alone
 * fund function notes each network and moves no money, so no world has to be built.
 */
import { expect, test } from 'vitest'

import { gift } from './faucet.ts'

// The order of the gift table matters here: the Dogecoin address, for one, also fits the Solana
// pattern of 32 to 44 characters, so its row fails if Solana is tried earlier.
test.each([
  ['0x71C7656EC7ab88b098defB751B7401B5f6d8976F', 'monad,ethereum,base'],
  ['GrDhZQTRYHSjPauPRF9xSah6CnoV645gfLhXoyrbrpfi', 'solana'],
  ['3emsAVdmGKERbHjmGfQ6oZ1e35dkf5iYcS6U4CPKFVaa', 'solana'],
  ['0xa9df40cf7a8745b2fe80f1fa590fefbaa3161bed2401da0149d2275fab1768c7', 'sui,aptos,starknet'],
  ['bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4', 'bitcoin'],
  ['1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2', 'bitcoin'],
  ['tb1qw508d6qejxtdg4y5r3zarvary0c5xw7kxpjzsx', 'bitcoin-testnet4'],
  ['LVg2kJoFNg45Nbpy53h7Fe1wKyeXVRhMH9', 'litecoin'],
  ['DH5yaieqoZN36fDVciNyRueRGvGLR3mr7L', 'dogecoin'],
  ['bitcoincash:qpm2qsznhks23z7629mms6s4cwef74vcwvy22gdx6a', 'bitcoincash'],
  ['t1UxWM2wcKHaLeLo7rN6ivUp4CtsdqSwQh8', 'zcash'],
  ['rHsMGQEkVNJmpGWs8XUBoTBiAAbwxZN5v3', 'xrp'],
  ['GAIH3ULLFQ4DGSECF2AR555KZ4KNDGEKN4AFI4SU2M7B43MGK3QJZNSR', 'stellar'],
  ['TYPgS8xgmLLg8rZSqaSzQ5oTrUU5e87H82', 'tron'],
  ['UQAP80Hr6y1AmUpOXjkpO-CnzFLld4v_PanYpS16A64KQGNx', 'ton'],
  ['261593f6d771e4a04ba248cdc93b72d3cab66155360e93e0cf979998da7d90c1', 'near'],
  ['UB5KHLOCAXZGRVOAICULQ5M5E6JDHRC3ZFO74T6X6MOKM64M2LL3NUM75I', 'algorand'],
  ['3NXJQMXPDPOOHWLO3RHYGJGKXA7XWK7JFLTYXSBG2362LWBJRTEF23SRGA', 'algorand'],
  ['osmo19rl4cm2hmr8afy4kldpxz3fka4jguq0a5m7df8', 'osmosis'],
  ['somebody', ''],
])('%s gets money on %s', async (address, networks) => {
  // Networks are paid side by side, so the first address records monad, ethereum, base and then
  // the same three again for USDC. The Set keeps the first of each.
  const paid: string[] = []
  await gift({ fund: async (network) => String(paid.push(network)) }, address)
  expect([...new Set(paid)].join()).toBe(networks)
})
