import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { randomOf } from '#lib/randomOf.ts'
import { FAULTS, type Fault } from '#world/faults.ts'

import { type Mailer, createMailer } from './Mailer.ts'
import { listMailThreads } from './mailThreads.ts'
import { scanMail } from './receiving/scanMail.ts'
import { resumeWaitingMail } from './sending/postWaitingMail.ts'
import { sendMail } from './sending/sendMail.ts'
import {
  DAY_MS,
  type Person,
  acceptAll,
  catchUp,
  emptyOutbox,
  textsOf,
  twoWallets,
} from './testing/twoWallets.ts'

const { world, origin } = await listeningWorld({ with: ['mail'] })

/** `SEEDS=40 npx vitest run mail.random` looks further. */
const SEEDS = Array.from({ length: Number(process.env['SEEDS'] ?? 3) }, (_, seed) => seed)
const STEPS = 45

const TROUBLES: readonly Fault[] = [
  FAULTS.sentThenDropped,
  { on: 'eth_sendRawTransaction', drop: true },
  { on: 'eth_getTransactionReceipt', result: null, times: 3 },
  { on: 'eth_getLogs', result: [] },
  { on: 'eth_blockNumber', result: '0x1' },
  { on: 'eth_getLogs', garbage: true, times: 2 },
]

/** A tab that is reloaded after so many calls of its key ring. Every write is sealed there, so it can end between any two. */
function tabOf({ accountId, keyring }: Mailer, calls: number): Mailer {
  let left = calls
  const reloaded = () => Promise.reject(new Error('reloaded'))
  const mortal = new Proxy(keyring, { get: (all, name) => (left-- > 0 ? Reflect.get(all, name) : reloaded) })
  return createMailer(accountId, mortal, 0)
}

test.each(SEEDS)(
  'seed %i: through reloads, two tabs, lost answers and days away, every text arrives once, in order',
  async (seed) => {
    const random = randomOf(seed)
    const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item
    const { ann, bob } = await twoWallets(world, origin)
    const written = new Map<Person, string[]>([
      [ann, []],
      [bob, []],
    ])
    const tab = (person: Person) => tabOf(person, random() < 0.4 ? Math.floor(random() * 30) : Infinity)
    const write = async (from: Person, step: number) => {
      const text = `${step}:${'x'.repeat(pick([1, 1, 1, 500, step === 0 ? 3200 : 1]))}`
      const { posting } = await sendMail(tab(from), (from === ann ? bob : ann).key, text)
      written.get(from)?.push(text)
      await posting
    }
    const tick = (person: Person) =>
      Promise.allSettled([scanMail(tab(person)), resumeWaitingMail(tab(person))])

    for (let step = 0; step < STEPS; step++) {
      const person = step === 0 ? ann : pick([ann, bob])
      const mend = random() < 0.35 ? world.fault('monad-1', pick(TROUBLES)) : undefined
      const mayWrite = person === ann || (await listMailThreads(bob)).length > 0
      await Promise.allSettled([
        mayWrite && random() < 0.65 && write(person, step),
        random() < 0.6 && tick(person),
        random() < 0.2 && tick(person),
        random() < 0.4 && acceptAll(tab(person)),
      ])
      mend?.()
      vi.setSystemTime(Date.now() + pick([0, 300, 5000, 5000, 3_600_000, DAY_MS, 4 * DAY_MS]))
    }

    for (const person of [ann, bob]) await emptyOutbox(person)
    for (const person of [ann, bob]) await catchUp(person)
    expect(written.get(ann)).not.toEqual([])
    for (const [from, to] of [
      [ann, bob],
      [bob, ann],
    ] as const) {
      expect(await textsOf(to, 'in')).toEqual(written.get(from))
      expect(await textsOf(from, 'out')).toEqual(written.get(from))
      expect((await listMailThreads(to)).map(({ unread }) => unread)).toEqual([written.get(from)?.length])
    }
  },
)
