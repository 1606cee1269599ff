/** Passkeys hold for this host alone. */
export const passkeyRpId = (): string => location.hostname
