import { afterAll } from 'vitest'

import { createWorld, type WorldOptions } from '#world/world.ts'

/** The local world behind an address, until the last test of the file has ended. */
export async function listeningWorld(options?: WorldOptions) {
  const world = await createWorld(options)
  afterAll(() => world.close())
  return { world, origin: (await world.listen()).origin }
}
