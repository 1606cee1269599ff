import { getCode } from 'viem/actions'

import { monadClient } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/** Whether anything on Monad stands at the address. Throws when the network doesn't say: that is not "nothing". */
export async function hasCode(address: Hex): Promise<boolean> {
  const code = await getCode(monadClient(), { address })
  return code !== undefined && code !== '0x'
}
