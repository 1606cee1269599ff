import type { Hex } from 'viem'

import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'
import { dizedoruRpc } from '#privacy/pool/service/dizedoruRpc.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

/** Six words, as the pool's contract registers them. */
export interface ReceivingKeyTuple {
  readonly pkX: Hex
  readonly pkY: Hex
  readonly keyData: Hex
  readonly pnk: Hex
  readonly ekX: Hex
  readonly ekY: Hex
}

/** What the service derived for the account, for the contract. */
export async function fetchReceivingKey(
  network: DizedoruNetwork,
  address: string,
): Promise<ReceivingKeyTuple> {
  const { keys } = asRecord(await dizedoruRpc(network, 'dizedoru_getReceivingKey', [address]))
  const [key] = asList(keys)
  if (key === undefined) throw new UserError(t('noKeysYet'))
  return receivingKeyTuple(key)
}

export function receivingKeyTuple(key: unknown): ReceivingKeyTuple {
  const { public_key: publicKey, key_data: keyData, pnk, encryption_key: encryptionKey } = asRecord(key)
  const { x, y } = asRecord(publicKey)
  const [ekX, ekY] = asList(encryptionKey)
  return {
    pkX: fromBytes(x, 32),
    pkY: fromBytes(y, 32),
    // Fills its word from the left.
    keyData: fromBytes(keyData, 29).padEnd(66, '0') as Hex,
    pnk: fromInteger(pnk),
    ekX: fromInteger(ekX),
    ekY: fromInteger(ekY),
  }
}

function fromBytes(value: unknown, length: number): Hex {
  const bytes = asList(value)
  const isByte = (one: unknown) => typeof one === 'number' && Number.isInteger(one) && one >= 0 && one <= 255
  if (bytes.length !== length || !bytes.every(isByte)) throw malformed()
  return `0x${bytes.map((one) => Number(one).toString(16).padStart(2, '0')).join('')}`
}

function fromInteger(value: unknown): Hex {
  const isExact = typeof value === 'number' && Number.isSafeInteger(value) && value >= 0
  const isText = typeof value === 'string' && /^(?:\d{1,78}|0x[\da-f]{1,64})$/i.test(value)
  const number = isExact || isText ? BigInt(value) : -1n
  if (number < 0n || number >= 2n ** 256n) throw malformed()
  return `0x${number.toString(16).padStart(64, '0')}`
}

const malformed = () => new UserError(t('badKey'))
