import { argon2id as hash } from 'hash-wasm'

export interface Argon2idCost {
  memoryKiB: number
  passes: number
  lanes: number
}

/** Stretches a password (RFC 9106). The caller wipes the password and the result, 32 bytes by default. */
export function argon2id(
  password: Uint8Array,
  salt: Uint8Array,
  { memoryKiB, passes, lanes }: Argon2idCost,
  length = 32,
): Promise<Uint8Array> {
  return hash({
    password,
    salt,
    memorySize: memoryKiB,
    iterations: passes,
    parallelism: lanes,
    hashLength: length,
    outputType: 'binary',
  })
}
