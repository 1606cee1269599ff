import { readU64 } from '#core/chains/solana/instructionData.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'

const CLOCK = 'SysvarC1ock11111111111111111111111111111111'
const TIME_AT = 32

/** The time of the newest block, in seconds. */
export async function readSolanaClock(
  ask: (method: string, params: readonly unknown[]) => Promise<unknown>,
): Promise<number> {
  const answer = asRecord(await ask('getAccountInfo', [CLOCK, { encoding: 'base64' }]))
  const [data] = asList(asRecord(answer['value'])['data'])
  return Number(readU64(base64ToBytes(asText(data)), TIME_AT))
}
