import type { ChainDescriptor } from '#core/chains/chains.ts'
import { readU64 } from '#core/chains/solana/instructionData.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'

import { solanaRpc } from './solanaRpc.ts'

const CLOCK = 'SysvarC1ock11111111111111111111111111111111'
const TIME_AT = 32

/** By the chain's clock where that is ahead: a device that lags must not sign a deadline that has passed. */
export async function solanaNowSeconds({ rpcs }: ChainDescriptor): Promise<number> {
  const device = Math.floor(Date.now() / 1000)
  const read = async () => {
    const answer = asRecord(await solanaRpc(rpcs, 'getAccountInfo', [CLOCK, { encoding: 'base64' }]))
    const [data] = asList(asRecord(answer['value'])['data'])
    return Number(readU64(base64ToBytes(asText(data)), TIME_AT))
  }
  return Math.max(device, await read().catch(() => 0))
}
