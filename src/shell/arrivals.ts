import type { SendPrefill } from '#app/session/sendRequest.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { ROOMS } from './wiring/rooms.ts'
import type { Arrival } from './wiring/RoomWiring.ts'

/** Of several links the last one opens; one that can't be read opens nothing. */
export async function takeLinks(address: URL): Promise<Arrival | undefined> {
  const readers = ROOMS.flatMap((room) => room.links ?? [])
  const read = await Promise.allSettled(readers.map(async (reader) => reader(address)))
  return read.flatMap((one) => (one.status === 'fulfilled' && one.value ? [one.value] : [])).at(-1)
}

/** A screen asks for the send screen. Tokens are named by their contract on Monad. */
export function openSendRequest(
  { to, amount, token = 'native' }: SendPrefill,
  portfolio: Portfolio | undefined,
): Arrival {
  const initial = portfolio?.rows.find(
    (one) => one.chainId === 'monad' && one.token.address.toLowerCase() === token.toLowerCase(),
  )
  return { view: 'send', args: { initial, initialTo: to, initialAmount: amount } }
}
