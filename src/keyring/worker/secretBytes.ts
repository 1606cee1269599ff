import type { AccountSecret } from './context.ts'

/** The lent bytes themselves, whatever kind of account they belong to. */
export function secretBytes(secret: AccountSecret): Uint8Array {
  return secret.kind === 'imported-evm' ? secret.key : secret.seed
}
