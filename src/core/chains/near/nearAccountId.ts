const ACCOUNT_ID = /^[a-z0-9]+(?:[-_.][a-z0-9]+)*$/

export function isValidNearAccount(text: string): boolean {
  return text.length >= 2 && text.length <= 64 && ACCOUNT_ID.test(text)
}

/** The hex of an ed25519 key. Such an account is created by the first transfer to it. */
export function isImplicitNearAccount(text: string): boolean {
  return /^[0-9a-f]{64}$/.test(text)
}
