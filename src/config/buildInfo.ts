const env = (import.meta as { env?: Readonly<Record<string, string | undefined>> }).env ?? {}

export const buildInfo = {
  version: env['VITE_BUILD_VERSION'] ?? 'dev',
  /** Another one for every build. */
  hash: env['VITE_BUILD_HASH'] ?? 'dev',
  commit: env['VITE_BUILD_COMMIT'] ?? 'dev',
  /** ISO 8601, in UTC. */
  time: env['VITE_BUILD_TIME'] ?? '',
}
