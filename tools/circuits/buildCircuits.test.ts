import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { expect, test } from 'vitest'

import { startHonk } from '#lib/circuits/honkBackend.ts'

import { buildCircuits, verifierPoints } from './buildCircuits.ts'
import { circuitFiles } from './circuitFiles.ts'
import { ceremonyG2 } from './developmentSetup.ts'

test('the public build refuses the local reference string, and makes no key with it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'zelvar-circuits-'))
  const written = new Map<string, string | Uint8Array>()
  const write = async (name: string, content: string | Uint8Array) => {
    written.set(name, content)
    await writeFile(join(folder, name), content)
    return join(folder, name)
  }
  const versions = { compilerVersion: '', proverVersion: '' }
  const compressedPoints = await localPoints()
  await expect(buildCircuits([], { profile: 'public', compressedPoints }, versions, write)).rejects.toThrow(
    'SHA-256 mismatch',
  )
  expect([...written.keys()]).toEqual(['prover.bin', 'prover-threads.bin'])

  // The two points that a public page checks proofs with are the ceremony's, or its prover wouldn't start.
  const g1 = verifierPoints(written.get('prover.bin') as Buffer, ceremonyG2)
  const start = (points: Uint8Array) =>
    startHonk(join(folder, 'prover-threads.bin'), { g1: points, count: 2, g2: ceremonyG2 }, 1)
  await (await start(g1)).destroy()
  const local = await readFile(join(await circuitFiles({ profile: 'local' }), 'verifier-points.bin'))
  await expect(start(local)).rejects.toThrow('SrsInit')
  await rm(folder, { recursive: true })
})

/** Compressed as the ceremony's are: x, with the parity of y in the highest bit. */
async function localPoints(): Promise<Uint8Array> {
  const folder = await circuitFiles({ profile: 'local' })
  const halves = ['points-1.bin', 'points-2.bin'].map((name) => readFile(join(folder, name)))
  const points = Buffer.concat(await Promise.all(halves))
  const compressed = Buffer.alloc(points.length / 2)
  for (let at = 0; at < compressed.length; at += 32) {
    points.copy(compressed, at, at * 2, at * 2 + 32)
    compressed[at] = (compressed[at] ?? 0) | (((points[at * 2 + 63] ?? 0) & 1) << 7)
  }
  return compressed
}
