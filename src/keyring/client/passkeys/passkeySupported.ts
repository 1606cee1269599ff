/**
 * True only in a secure context whose browser has `PublicKeyCredential`; a missing
 * `isSecureContext` counts as false.
 */
export function passkeySupported(): boolean {
  const page = globalThis as { PublicKeyCredential?: unknown; isSecureContext?: boolean }
  return page.PublicKeyCredential !== undefined && page.isSecureContext === true
}
