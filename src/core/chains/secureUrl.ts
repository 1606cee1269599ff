import { GATEWAY_BASE } from '#config/deployment/backend.ts'

/** Whether the app may talk to the address or link to it: over https, or on its own origin, which is as safe as the app is. */
export function isSecureUrl(url: string): boolean {
  return /^https:\/\/[^/]/i.test(url) || url.startsWith(`${GATEWAY_BASE}/`)
}

/** What was typed as the address of a server: as the app asks it, or nothing where it is none. */
export function readServerUrl(typed: string): string | undefined {
  const url = typed.trim()
  return isSecureUrl(url) && URL.canParse(url) && !/\s/.test(url) ? url : undefined
}
