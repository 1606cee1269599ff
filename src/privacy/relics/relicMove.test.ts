/*
 * Plays a relic's whole life against the vault contract, with real proofs: sealed, passed to
 * another tag, released to an address. A table of bad requests then shows what `buildRelicMove`
 * refuses before any proof is made.
 */
import { afterAll, expect, test } from 'vitest'

import { cindreval, cindrevalVerifier } from '#config/deployment/relics.ts'
import { tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { buildRelicMove, type RelicMoveRequest } from '#core/privacy/relics/buildRelicMove.ts'
import { relicTagBytes } from '#core/privacy/relics/relicSecrets.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { proveOnDevice } from '#privacy/prover/proveOnDevice.ts'
import { FAUCET } from '#world/evm/places.ts'
import { createWorld } from '#world/world.ts'

const world = await createWorld({ with: ['relics'] })
afterAll(() => world.close())
const relics = world.feature('relics')
const [vault, figures] = await Promise.all([relics.vault(), relics.figures()])

const FEE = 10n ** 18n
const [mine, theirs] = [1234n, 5678n]
/**
 * A request without a destination, which each test adds. The deadline of 2^63 is accepted; the
 * table below tries 2^64, which is out of range.
 */
const request = { chainId: 143, cindreval, relicId: 1n, secret: mine, deadline: 2n ** 63n } as const
const friend = `0x${'f7'.repeat(20)}`

test('a sealed token is passed on and released, each time by a proof for that one move', async () => {
  await figures.write('mint', [FAUCET])
  // Sealing is a plain `safeTransferFrom` to the vault, with the tag's bytes as the transfer's
  // data.
  const seal = [FAUCET, cindreval, 1n, bytesTo0x(relicTagBytes(tagOfSecret(mine)))]
  await figures.write('safeTransferFrom', seal)
  expect(await vault.read('sealedOf', [tagOfSecret(mine)])).toBe(1n)
  expect(await vault.read('VERIFIER')).toBe(cindrevalVerifier)

  const passed = buildRelicMove({ ...request, passTo: tagOfSecret(theirs) })
  const proof = bytesTo0x(await proveOnDevice(passed))
  // Keeps the proof but names another new tag. The new tag is part of what was proved, so the
  // constraints fail and the relic can't be diverted by whoever sees the proof.
  const stolen = { ...passed.move, newTag: tagOfSecret(99n) }
  await expect(vault.write('move', [stolen, proof], FEE)).rejects.toThrow('the constraints do not hold')
  await vault.write('move', [passed.move, proof], FEE)
  expect(await vault.read('passedOf', [tagOfSecret(theirs)])).toBe(1n)
  // The same move with the same proof works once: the relic has left the old tag by then.
  await expect(vault.write('move', [passed.move, proof], FEE)).rejects.toThrow('reverted')

  // The new holder proves with their own secret; `mine` has no more say over the relic.
  const released = buildRelicMove({ ...request, secret: theirs, releaseTo: friend })
  await vault.write('move', [released.move, bytesTo0x(await proveOnDevice(released))], FEE)
  expect(await figures.read('ownerOf', [1n])).toMatch(new RegExp(friend, 'i'))
  // Tag 0 marks a relic that the vault no longer holds.
  expect(await vault.read('relic', [1n])).toMatchObject({ tag: 0n })
})

test.each<[string, Partial<RelicMoveRequest>]>([
  ['exactly one', {}],
  ['exactly one', { passTo: 1n, releaseTo: friend }],
  ['no such relic', { passTo: 1n, relicId: 0n }],
  ['deadline out of range', { passTo: 1n, deadline: 2n ** 64n }],
  ["the new holder's tag out of range", { passTo: 0n }],
  ['not an address: 0x12', { releaseTo: '0x12' }],
  ['a release needs a destination', { releaseTo: `0x${'0'.repeat(40)}` }],
  ['secret out of range', { passTo: 1n, secret: 0n }],
  ['that tag already holds this relic', { passTo: tagOfSecret(mine) }],
])('%s (%#)', (reason, fault) => {
  // Each row overrides a part of `request`. The empty one leaves it with no destination and the
  // next gives it two, so both fail with "exactly one".
  expect(() => buildRelicMove({ ...request, ...fault })).toThrow(reason)
})
