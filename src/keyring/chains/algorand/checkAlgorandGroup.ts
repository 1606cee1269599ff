import type { AlgorandFields } from '#core/chains/algorand/algorandMsgpack.ts'
import {
  ALGORAND_MAINNET_GENESIS,
  algorandAddressField,
  algorandGroupId,
  decodeAlgorandTxn,
} from '#core/chains/algorand/algorandTransaction.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import type { AlgorandGroupCaps } from '#keyring/core/signRequests.ts'
import { identifierText } from '#lib/format/identifierText.ts'
import { UserError } from '#lib/UserError.ts'

/** No other fields are signed: among them are those that empty an account, or hand it to somebody else. */
const ALLOWED_FIELDS =
  'type snd fee fv lv gen gh grp note lx rcv amt xaid arcv aamt apid apan apaa apat apas apfa apbx al'.split(
    ' ',
  )
const OPT_IN = 1n

/** The account's own transactions in a group that an exchange built. They may not take more from it than `caps` allow. */
export function checkAlgorandGroup(
  encoded: readonly Uint8Array[],
  places: readonly number[],
  own: string,
  caps: AlgorandGroupCaps,
): AlgorandFields[] {
  const group = encoded.map(readCanonical)
  checkGroupId(group)
  if (places.length === 0 || new Set(places).size < places.length) throw new Error('Nothing to sign')
  const outflow: Outflow = { fees: 0n, algo: 0n, assets: new Map() }
  const signed = places.map((place) => {
    const transaction = group[place]
    if (!transaction) throw new Error('Bad index')
    assertOwn(transaction, own)
    addOutflow(outflow, transaction, own)
    return transaction
  })
  assertWithinCaps(outflow, caps)
  return signed
}

function readCanonical(bytes: Uint8Array, place: number): AlgorandFields {
  const { txn, encoded } = decodeAlgorandTxn(bytes)
  if (!equalBytes(encoded, bytes)) throw new Error(`Transaction ${place} is not canonically encoded`)
  return txn
}

function checkGroupId(group: readonly AlgorandFields[]): void {
  const id = algorandGroupId(group)
  if (group.length === 1) {
    if (group[0]?.has('grp')) throw new Error('A single transaction must not carry a group id')
    return
  }
  const isBound = group.every((transaction) => {
    const carried = transaction.get('grp')
    return carried instanceof Uint8Array && equalBytes(carried, id)
  })
  if (!isBound) throw new Error('Group id mismatch')
}

function assertOwn(transaction: AlgorandFields, own: string): void {
  for (const field of transaction.keys())
    if (!ALLOWED_FIELDS.includes(field))
      throw new UserError(`Refusing to sign: field "${identifierText(field)}"`)
  if (algorandAddressField(transaction, 'snd') !== own)
    throw new UserError('Refusing to sign: sender is not this account')
  const genesis = transaction.get('gh')
  if (!(genesis instanceof Uint8Array) || bytesToBase64(genesis) !== ALGORAND_MAINNET_GENESIS)
    throw new UserError('Refusing to sign: not Algorand mainnet')
}

interface Outflow {
  fees: bigint
  /** With the fees. */
  algo: bigint
  assets: Map<string, bigint>
}

function addOutflow(outflow: Outflow, transaction: AlgorandFields, own: string): void {
  const fee = integer(transaction, 'fee')
  outflow.fees += fee
  outflow.algo += fee
  const type = transaction.get('type') as string
  switch (type) {
    case 'pay':
      if (algorandAddressField(transaction, 'rcv') !== own) outflow.algo += integer(transaction, 'amt')
      return
    case 'axfer': {
      const asset = integer(transaction, 'xaid')
      if (asset === 0n) throw new UserError('Refusing to sign: asset transfer without an asset')
      const receiver = algorandAddressField(transaction, 'arcv')
      if (!receiver) throw new UserError('Refusing to sign: asset transfer without a receiver')
      if (receiver === own) return
      const id = String(asset)
      outflow.assets.set(id, (outflow.assets.get(id) ?? 0n) + integer(transaction, 'aamt'))
      return
    }
    case 'appl':
      if (integer(transaction, 'apid') === 0n) throw new UserError('Refusing to sign: app creation')
      if (integer(transaction, 'apan') !== OPT_IN)
        throw new UserError('Refusing to sign: only app opt-ins are signed from this account')
      return
    default:
      throw new UserError(`Refusing to sign: transaction type "${identifierText(type)}"`)
  }
}

/** 0 where the field is missing, as the chain reads it. */
function integer(transaction: AlgorandFields, field: string): bigint {
  const value = transaction.get(field) ?? 0
  if (typeof value !== 'number' && typeof value !== 'bigint')
    throw new UserError(`Refusing to sign: field "${identifierText(field)}"`)
  return BigInt(value)
}

function assertWithinCaps({ fees, algo, assets }: Outflow, caps: AlgorandGroupCaps): void {
  if (fees > caps.maxFees) throw new UserError('Refusing to sign: fees above the approved cap')
  if (algo > caps.maxAlgoOut) throw new UserError('Refusing to sign: ALGO outflow above the approved amount')
  for (const [id, amount] of assets)
    if (amount > (caps.maxAssetOut[id] ?? 0n))
      throw new UserError(`Refusing to sign: asset ${id} outflow above the approved amount`)
}
