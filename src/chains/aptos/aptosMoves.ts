import { isNotFound } from '#chains/sending/isNotFound.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { aptosAddressValue, isValidAptosAddress } from '#core/chains/aptos/aptosAddress.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { jsonOf } from '#lib/http/fetchReply.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { Change } from '#lib/terms.ts'

import { askAptos } from './aptosReads.ts'

type Data = Record<string, unknown>

const ACCOUNT = '0x1::account::Account'
const COIN_STORE = /^0x1::coin::CoinStore<(.+)>$/
const OBJECT = '0x1::object::ObjectCore'
const FUNGIBLE_STORE = '0x1::fungible_asset::FungibleStore'
const CONCURRENT_BALANCE = '0x1::fungible_asset::ConcurrentFungibleBalance'
const MOVED_OBJECT = /^0x1::object::Transfer(Event)?$/
/** APT is a coin of the older kind and a fungible asset at once. */
const APT_NAMES = ['0x1::aptos_coin::AptosCoin', '0xa']
/** The fields that decide who can sign for an account. */
const CONTROL = ['authentication_key', 'rotation_capability_offer', 'signer_capability_offer']

/**
 * What a transaction changed of an account's coins, without the network fee. Takes the node's answer to a simulation, or a
 * transaction in a block. Throws when that can't be read, and when the account would no longer be the holder's alone.
 */
export async function aptosMoves(
  answer: unknown,
  { holder, isLanded }: { holder: string; isLanded: boolean },
  fetch?: Fetch,
): Promise<Change[]> {
  const told = asRecord(answer)
  const { changes, events } = told
  if (!Array.isArray(changes) || !Array.isArray(events))
    throw new TypeError('Aptos: a transaction without its changes')
  const before = isLanded ? `?ledger_version=${requiredUnits(told['version'], 'Aptos') - 1n}` : ''
  const writes = changes.map(asRecord).map(({ address, data }) => {
    const { type, data: state } = asRecord(data)
    return { address: asText(address), type: asText(type), state: asRecord(state) }
  })
  const isHolder = (address: unknown) => asText(address) !== '' && isSameAddress(asText(address), holder)
  const stateBefore = async (address: string, type: string): Promise<Data> => {
    const path = `/accounts/${encodeURIComponent(address)}/resource/${encodeURIComponent(type)}${before}`
    const reply = await askAptos(path, undefined, fetch)
    return isNotFound(reply) ? {} : asRecord(asRecord(jsonOf(reply))['data'])
  }
  const stateOf = (address: string, type: string) =>
    writes.find((one) => one.address === address && one.type === type)?.state ?? stateBefore(address, type)

  if (
    events
      .map(asRecord)
      .some(({ type, data }) => MOVED_OBJECT.test(asText(type)) && isHolder(asRecord(data)['from']))
  )
    throw new TypeError('Aptos: an object would leave the account')
  const moves = await Promise.all(
    writes.map(async ({ address, type, state }): Promise<Change[]> => {
      if (type === ACCOUNT && isHolder(address)) {
        const earlier = await stateBefore(address, type)
        const isSame = CONTROL.every((one) => JSON.stringify(state[one]) === JSON.stringify(earlier[one]))
        // An account without an earlier state is new, and had no owner who could change.
        if (!isSame && Object.keys(earlier).length > 0)
          throw new TypeError('Aptos: the account would change hands')
        return []
      }
      const coin = COIN_STORE.exec(type)?.[1]
      const isStore = type === FUNGIBLE_STORE || type === CONCURRENT_BALANCE
      const owner = coin ? address : isStore && (await stateOf(address, OBJECT))['owner']
      if (!isHolder(owner)) return []
      const token = coin ?? asText(asRecord((await stateOf(address, FUNGIBLE_STORE))['metadata'])['inner'])
      const by = amountIn(state) - amountIn(await stateBefore(address, type))
      return [{ holder, token: APT_NAMES.includes(token) ? 'native' : nameOf(token), by }]
    }),
  )
  const fee = requiredUnits(told['gas_used'], 'Aptos') * requiredUnits(told['gas_unit_price'], 'Aptos')
  return [...moves.flat(), { holder, token: 'native', by: fee }]
}

/** An asset's address may come without its leading zeros. */
const nameOf = (token: string) =>
  isValidAptosAddress(token) ? `0x${aptosAddressValue(token).toString(16).padStart(64, '0')}` : token

const isSameAddress = (one: string, other: string) => aptosAddressValue(one) === aptosAddressValue(other)

/** Each kind of store writes its amount in its own way. One that isn't there yet holds nothing. */
function amountIn(state: Data): bigint {
  if (Object.keys(state).length === 0) return 0n
  const { coin, balance } = state
  return requiredUnits(
    coin ? asRecord(coin)['value'] : typeof balance === 'string' ? balance : asRecord(balance)['value'],
    'Aptos',
  )
}
