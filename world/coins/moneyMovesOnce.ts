import { afterAll, expect, test } from 'vitest'

import { createWorld } from '#world/world.ts'

/** Somebody on a chain who signs with that chain's own library. */
export interface Person {
  address: string
  balance: () => Promise<number>
  /** Ids of what happened, newest first. */
  history: () => Promise<string[]>
  /** Signed with this person's key, out of any account. Handing a payment in gives the id, or what the chain says against it. */
  pay: (from: string, to: string, amount: string) => Promise<() => Promise<string>>
}

/** Asks a service of the world. With a body it posts: fields as a form, texts and bytes as they are, the rest as JSON. */
export type Ask = <T>(path: string, body?: unknown) => Promise<T>

interface Refusals {
  /** What the chain says when a payment is handed in twice. */
  again: string | RegExp
  /** What it says when somebody sends more than there is. */
  tooMuch: string | RegExp
  /** What it says when somebody signs for another. */
  forged: string | RegExp
}

/** The test that every chain has to pass. */
export function moneyMovesOnce(
  chain: string,
  create: (ask: Ask) => Promise<Person>,
  { again, tooMuch, forged }: Refusals,
): void {
  const opening = createWorld()
  afterAll(async () => (await opening).close())

  test(`${chain}: a signed payment moves money once, and both sides see it`, async () => {
    const world = await opening
    const ask: Ask = async (path, body) => {
      const ready = body instanceof URLSearchParams || body instanceof Uint8Array || typeof body === 'string'
      const sent = { method: 'POST', body: ready ? (body as BodyInit) : JSON.stringify(body) }
      const reply = await world.fetch(`/x/${path}`, body === undefined ? {} : sent)
      const said = await reply.text()
      return /^[[{"]/.test(said) ? JSON.parse(said) : said
    }
    const [payer, friend] = [await create(ask), await create(ask)]
    await world.fund(chain, payer.address, '50')
    await world.fund(chain, friend.address, '20')

    const handIn = await payer.pay(payer.address, friend.address, '12.5')
    const id = await handIn()
    expect(await friend.balance()).toBe(32.5)
    expect(await payer.balance()).toBeLessThanOrEqual(37.5)
    expect(await payer.balance()).toBeGreaterThan(37)
    expect((await payer.history())[0]).toBe(id)
    expect((await friend.history())[0]).toBe(id)

    expect(await handIn()).toMatch(again)
    expect(await (await payer.pay(payer.address, friend.address, '49.9999999'))()).toMatch(tooMuch)
    expect(await (await friend.pay(payer.address, friend.address, '5'))()).toMatch(forged)
    expect(await friend.balance()).toBe(32.5)
  })
}

/** What the pages of an explorer list of an address, for chains whose nodes don't tell. */
export async function explored(ask: Ask, chain: string, address: string): Promise<string[]> {
  const page = await ask<string>(`explorer/${chain}/address/${address}`)
  return [...page.matchAll(/tx\/(\w+)/g)].map(([, id = '']) => id)
}
