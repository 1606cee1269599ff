import { GATEWAY_BASE } from '#config/deployment/backend.ts'

/** Whether the app may talk to the address or link to it: over https, or on its own origin, which is as safe as the app is. */
export function isSecureUrl(url: string): boolean {
  return /^https:\/\/[^/]/i.test(url) || url.startsWith(`${GATEWAY_BASE}/`)
}
