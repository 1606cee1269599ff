/*
 * Starts a simulated world of feeds, closed when the running test ends, with an env that sends
 * requests there.
 */
import { onTestFinished } from 'vitest'
import type { SourceEnv } from '#social/sources/SourceAdapter.ts'
import { createWorld } from '#world/world.ts'

export async function feedWorld() {
  const world = await createWorld({ with: ['feeds'] })
  onTestFinished(world.close)
  const env: SourceEnv = { fetch: world.fetch, now: () => Date.now() }
  return { world, env, ...world.feature('feeds') }
}
