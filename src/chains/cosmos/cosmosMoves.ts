import { asList, asRecord, asText } from '#lib/asValue.ts'
import type { Change } from '#lib/terms.ts'

const SIDES = new Map([
  ['coin_spent', { who: 'spender', sign: -1n }],
  ['coin_received', { who: 'receiver', sign: 1n }],
])

/**
 * What a transaction changes of an account's coins, by the bank's events in a node's answer; `fee` is the part of it that
 * the network takes. Throws when the events can't be read.
 */
export function cosmosMoves(
  events: unknown,
  { holder, denom, fee }: { holder: string; denom: string; fee: bigint },
): Change[] {
  if (!Array.isArray(events)) throw new TypeError('Cosmos: a transaction without its events')
  const moves = events.map(asRecord).flatMap(({ type, attributes }): Change[] => {
    const side = SIDES.get(asText(type))
    if (!side) return []
    const said = new Map(
      asList(attributes).map((one) => [asRecord(one)['key'], asText(asRecord(one)['value'])]),
    )
    if (said.get(side.who) !== holder) return []
    return coinsIn(said.get('amount') ?? '').map(([amount, coin]) => ({
      holder,
      token: coin === denom ? 'native' : coin,
      by: side.sign * amount,
    }))
  })
  return [...moves, { holder, token: 'native', by: fee }]
}

/** "37500uosmo,5ibc/D189…" */
function coinsIn(text: string): [amount: bigint, denom: string][] {
  return text.split(',').map((coin) => {
    const [, amount, denom] = /^(\d+)(\D.*)$/.exec(coin) ?? []
    if (amount === undefined || denom === undefined) throw new TypeError(`Cosmos: not an amount: ${coin}`)
    return [BigInt(amount), denom]
  })
}
