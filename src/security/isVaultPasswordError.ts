import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

/** The key ring says the same of a damaged vault; to a person it is the password. */
export const isVaultPasswordError = (error: unknown): boolean =>
  error instanceof Error && error.message === VAULT_AUTH_MESSAGE
