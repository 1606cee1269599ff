import { vi } from 'vitest'

/** Modules that a test imports after this are evaluated anew and take `profile` for "public". */
export async function asPublicProfile(): Promise<void> {
  vi.resetModules()
  vi.spyOn(await import('#config/deployment/profile.ts'), 'profile', 'get').mockReturnValue('public')
}
