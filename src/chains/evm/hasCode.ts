import { getCode } from 'viem/actions'

import type { Hex } from '#lib/encoding/hex.ts'

import type { EvmClient } from './evmClient.ts'

/** Whether anything stands at the address. Throws when the network doesn't say: that is not "nothing". */
export async function hasCode(client: EvmClient, address: Hex): Promise<boolean> {
  const code = await getCode(client, { address })
  return code !== undefined && code !== '0x'
}
