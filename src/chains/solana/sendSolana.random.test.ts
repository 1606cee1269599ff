import { sha512 } from '@noble/hashes/sha2.js'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { countRuns, RUNS, RUNS_TIMEOUT_MS } from '#chains/testing/seededRuns.ts'
import type { Settled, Unsure } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { randomOf } from '#lib/randomOf.ts'

import { FakeSolana } from '#chains/testing/fakeSolana.ts'
import { sendSolana } from './sendSolana.ts'

const networks = new Map<string, FakeSolana>()
beforeEach(() => {
  vi.stubGlobal('fetch', (url: string, { body }: { body: string }) =>
    networks.get(new URL(url).host)?.answer(body),
  )
})
afterEach(() => {
  vi.unstubAllGlobals()
})

const keyring = {
  signSolanaMessage: async (_: string, message: Uint8Array) => new Uint8Array(sha512(message)),
}

/** People who want to pay one friend each, and who try again only when told that nothing was sent. */
async function run(seed: number): Promise<string[]> {
  const said: string[] = []
  const random = randomOf(seed)
  const network = new FakeSolana(random, `solana-${seed}`)
  networks.set(`solana-${seed}`, network)
  const { chain } = network

  const intend = async (to: string) => {
    await pause(random() * 3000)
    const account = { id: `hd:${seed}`, solanaAddress: 'me' }
    let ended: string
    let tries = 0
    do {
      const intent = {}
      const pay = () =>
        sendSolana({
          chain,
          account,
          keyring,
          build: () => network.build(to),
          intent,
          // Some wait until it must have expired.
          timeoutMs: random() < 0.5 ? 40_000 : 150_000,
        })
      // Some press the button twice.
      const outcome = random() < 0.2 ? (await Promise.all([pay(), pay()]))[1] : await pay()
      said.push(outcome.is)
      ended = outcome.is === 'unsure' ? await lookUntilKnown(outcome) : outcome.is
    } while ((ended === 'unsent' || ended === 'reverted') && ++tries < 3)
    const [paid, expected] = [network.paid(to), ended === 'done' ? 1 : 0]
    if (paid !== expected) throw new Error(`seed ${seed}: ${said.join()}, ${ended}, and paid ${paid} times`)
  }

  const lookUntilKnown = async (unsure: Unsure<Settled>): Promise<string> => {
    // Some come back much later.
    if (random() < 0.5) await pause(random() * 200_000)
    for (;;) {
      await pause(random() * 20_000)
      const settled = await unsure.checkStatus()
      if (settled) return settled.is
    }
  }
  await Promise.all(['Mira', 'Sam'].slice(Math.floor(random() * 2)).map(intend))
  return said
}

test(
  'one intent never pays twice, and no payment that landed is shown as failed',
  { timeout: RUNS_TIMEOUT_MS },
  async () => {
    const said = await countRuns(run)
    // Otherwise the network is too kind, or too cruel, to prove anything.
    expect(said['done']).toBeGreaterThan(RUNS)
    for (const kind of ['unsent', 'reverted', 'unsure']) expect(said[kind]).toBeGreaterThan(RUNS / 100)
  },
)
