import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { randomOf } from '#lib/randomOf.ts'

import { resolveMailContact } from './contacts/resolveMailContact.ts'
import { saveContactAs } from './contacts/savedContacts.ts'
import {
  DAY_MS,
  type Person,
  catchUp,
  emptyOutbox,
  otherDevice,
  say,
  textsOf,
  twoWallets,
} from './testing/twoWallets.ts'

const { world, origin } = await listeningWorld({ with: ['mail'] })

/** `SEEDS=40 npx vitest run mailDevices.random` looks further. */
const SEEDS = Array.from({ length: Number(process.env['SEEDS'] ?? 2) }, (_, seed) => seed)
const STEPS = 25

interface Device {
  readonly name: string
  readonly person: Person
  /** How many texts there were before it. */
  readonly bornAt: number
  /** The texts that it must have in the end. */
  readonly due: Set<string>
}

/** One of the wallets, with the devices that it is open on. A restored one knows nothing of the one before it. */
interface Wallet {
  readonly first: Person
  devices: Device[]
  /** What was written to it, and what devices that are gone had received. */
  readonly sent: string[]
  readonly seen: Set<string>
}

test.each(SEEDS)(
  'seed %i: with up to three devices of a wallet, and restores at any moment, every text reaches somebody, and all that were heard',
  async (seed) => {
    const random = randomOf(seed)
    const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item
    const { ann, bob } = await twoWallets(world, origin)
    const wallets: Wallet[] = [ann, bob].map((first, at) => ({
      first,
      devices: [{ name: `${at}-0`, person: first, bornAt: 0, due: new Set() }],
      sent: [],
      seen: new Set(),
    }))
    const [friend, wallet] = wallets as [Wallet, Wallet]
    const most = new Map([
      [friend, 1 + (seed % 2)],
      [wallet, 2 + (seed % 2)],
    ])
    let texts = 0

    const write = async (from: Wallet, { name, person, bornAt }: Device) => {
      const to = from === friend ? wallet : friend
      await catchUp(person)
      // A word from before its time may come from a device that is gone.
      const heard = new Set(
        (await textsOf(person, 'in')).flatMap((text) => {
          const [writer, number] = text.split(':')
          return Number(number) >= bornAt ? writer : []
        }),
      )
      if (!(await person.stores.findMailContact(person.accountId, to.first.key)))
        await saveContactAs(person, await resolveMailContact(to.first.key))
      const text = `${name}:${texts++}`
      await say(person, to.first, text)
      to.sent.push(text)
      for (const device of to.devices) if (heard.has(device.name)) device.due.add(text)
      return text
    }
    const addDevice = async (to: Wallet) => {
      const [name, bornAt] = [`${wallets.indexOf(to)}-${++texts}`, texts]
      to.devices.push({ name, person: await otherDevice(to.first, name), bornAt, due: new Set() })
    }

    for (let step = 0; step < STEPS; step++) {
      const one = pick(wallets)
      const chance = random()
      if (chance < 0.08)
        for (const { person } of one.devices.splice(Math.floor(random() * one.devices.length), 1))
          for (const text of await textsOf(person, 'in')) one.seen.add(text)
      if (one.devices.length === 0 || (chance > 0.85 && one.devices.length < (most.get(one) ?? 1)))
        await addDevice(one)
      if (random() < 0.7) await write(one, pick(one.devices))
      else await catchUp(pick(one.devices).person)
      vi.setSystemTime(Date.now() + pick([0, 300, 5000, 60_000, 3_600_000, DAY_MS, 4 * DAY_MS]))
    }

    const settle = async () => {
      for (let round = 0; round < 2; round++)
        for (const { devices } of wallets)
          for (const { person } of devices) {
            await catchUp(person)
            await emptyOutbox(person)
          }
    }
    // Each says a word, and from then on all hear all.
    for (const one of [...wallets, ...wallets]) for (const device of one.devices) await write(one, device)
    await settle()
    const last = new Map<Wallet, string[]>()
    for (const one of wallets) {
      last.set(one, [])
      for (const device of one.devices) last.get(one)?.push(await write(one, device))
    }
    await settle()
    for (const one of wallets) {
      for (const { name, person, due } of one.devices) {
        const received = await textsOf(person, 'in')
        for (const text of received) one.seen.add(text)
        const others = last.get(one === friend ? wallet : friend) ?? []
        expect({ name, missing: [...due, ...others].filter((text) => !received.includes(text)) }).toEqual({
          name,
          missing: [],
        })
        expect(received.length).toBe(new Set(received).size)
      }
      // What only devices on both sides knew that are gone, nobody can send again.
      const writers = wallets.flatMap(({ devices }) => devices.map(({ name }) => name))
      const lost = one.sent.filter(
        (text) => !one.seen.has(text) && writers.includes(text.split(':')[0] ?? ''),
      )
      expect(lost).toEqual([])
    }
  },
)
