/*
 * Models a Substrate node that takes signed balance transfers and keeps them in a book. `submit`
 * decodes an extrinsic, checks signature, nonce and fee, and queues it; the book's callback later
 * decides whether the transfer succeeds. The RPC methods read balances and landed transfers from
 * the book, and nonces and raw extrinsics from two maps beside it. Blocks are not stored: their
 * hashes follow from their heights, and their events are encoded on request.
 */
import { randomBytes } from 'node:crypto'

import { blake2b } from '@noble/hashes/blake2.js'
import { ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'

// No library knows this hash; the app's own is pinned by the network's published addresses.
import { quantusAccountId } from '#core/chains/quantus/quantusAccountId.ts'
import { fromSs58, toSs58 } from '#lib/encoding/ss58.ts'
import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls, Refusal } from '#world/jsonRpc.ts'
import { bookChain, createBook, type Landed } from './book.ts'

const GENESIS = '0xfb5487c0be6ae4ade2d41d16e50465129861636c2b8d61fa94d7a19631626fba'
/**
 * An account's key goes on with a 16-byte hash of its id and then the id itself, as `storage`
 * takes it apart.
 */
const ACCOUNTS = '0x26aa394eea5630e07c48ae0c9558cef7b99d880ec681799c0cf30e8886371da9'
const EVENTS = '0x26aa394eea5630e07c48ae0c9558cef780d41e5e16056765bc8461851072c9d7'
/** The clock's own extrinsic, with which every block begins. */
const timestamp = (ms: number) => hex(Buffer.from('280403000b', 'hex'), uint(ms, 6))
const RUNTIME = { specName: 'quantus-runtime', specVersion: 120, transactionVersion: 2 }
const CONTEXT = Buffer.from('QUANTUS_EXTRINSIC')
const PREFIX = 189
/**
 * With 12 decimals this is 0.001 QTC.
 */
const EXISTENTIAL_DEPOSIT = 10n ** 9n
const FEE_PER_BYTE = 100_000n

/** A Substrate node that knows balance transfers. */
export function quantusChain(clock: Clock): Chain {
  const book = createBook(clock, 12_000, 410_000)
  const nonces = new Map<string, number>()
  const extrinsics = new Map<string, string>()

  const submit = (extrinsic: string) => {
    const transfer = decode(extrinsic)
    const { from, to, amount, fee, nonce } = transfer
    const id = hex(blake2b(bytesOf(extrinsic), { dkLen: 32 }))
    // Only a waiting duplicate is refused here. One that has landed goes on to the nonce check,
    // where it is outdated, unless its era has run out and the signature fails first.
    if (extrinsics.has(id) && !book.find(id)) throw new Refusal(1013, 'Transaction Already Imported')
    if (!isSigned(transfer, book.height())) throw invalid('Transaction has a bad signature')
    // The nonce is spent on submission, not on landing, so a sender can queue nonces 0 and 1 one
    // after the other.
    const next = nonces.get(from) ?? 0
    if (nonce !== next)
      throw invalid(nonce < next ? 'Transaction is outdated' : 'Transaction will be valid in the future')
    // Only the fee and the minimum balance are required here; whether the amount is covered is
    // settled on landing.
    if (book.balance(from) < fee + EXISTENTIAL_DEPOSIT)
      throw invalid('Inability to pay some fees (e.g. account balance too low)')
    nonces.set(from, nonce + 1)
    extrinsics.set(id, extrinsic)
    book.take(() => {
      // The balance is read at this moment, since earlier transfers may have changed it. With 5e9
      // held, an amount of 4e9 and a fee of 0.73e9 pass, but keep-alive asks for another 1e9 and
      // the transfer lands as failed.
      const kept = transfer.keepAlive ? EXISTENTIAL_DEPOSIT : 0n
      const failed =
        book.balance(from) < amount + fee + kept
          ? 'Token(FundsUnavailable)'
          : book.balance(to) + amount < EXISTENTIAL_DEPOSIT && 'Token(BelowMinimum)'
      book.land({ id, from, to, amount, fee, ...(failed && { failed }) })
    })
    return id
  }

  const heightOf = (hash: string) => {
    // Searches back from the newest block, as a hash cannot be turned into its height. An unknown
    // hash gives 0, just as genesis does.
    for (let height = book.height(); height > 0; height--) if (blockHash(height) === hash) return height
    return 0
  }
  const blockOf = (hash: string) => book.landed.filter(({ height }) => blockHash(height) === hash)

  const storage = (key: string, block: string) => {
    // Only events depend on the block; an account is read as it stands now.
    if (key === EVENTS) return eventsOf(blockOf(block))
    if (!key.startsWith(ACCOUNTS)) return null
    const [hashed, id] = [bytesOf(key).subarray(32, 48), bytesOf(key).subarray(48)]
    const owner = toSs58(id, PREFIX)
    // The hash within the key must fit the id that follows it. An account that the book does not
    // know reads as null, not as a zero balance.
    if (!hashed.equals(blake2b(id, { dkLen: 16 })) || !book.exists(owner)) return null
    // The account record has 80 bytes: nonce, reference counters, free balance in 16 bytes, and 48
    // zero bytes for the rest of the balance data.
    return hex(
      uint(nonces.get(owner) ?? 0, 4),
      uint(0, 4),
      uint(1, 8),
      uint(book.balance(owner), 16),
      uint(0, 48),
    )
  }

  const methods: Record<string, (param: string, second: string) => unknown> = {
    chain_getHeader: () => ({ number: `0x${book.height().toString(16)}` }),
    chain_getBlockHash: (number) => (Number(number) > book.height() ? null : blockHash(Number(number))),
    chain_getBlock: (hash) => ({
      block: {
        extrinsics: [
          timestamp(book.timeOf(heightOf(hash))),
          ...blockOf(hash).flatMap(({ id }) => extrinsics.get(id) ?? []),
        ],
      },
    }),
    state_getRuntimeVersion: () => RUNTIME,
    state_getStorage: storage,
    // Encodes the address anew under this network's prefix, because `submit` files nonces under
    // that form.
    system_accountNextIndex: (address) => nonces.get(toSs58(fromSs58(address).account, PREFIX)) ?? 0,
    payment_queryInfo: (extrinsic) => ({ class: 'normal', partialFee: String(decode(extrinsic).fee) }),
    // Pending means submitted but not found in the book.
    author_pendingExtrinsics: () => [...extrinsics].filter(([id]) => !book.find(id)).map(([, one]) => one),
    author_submitExtrinsic: submit,
  }

  return bookChain(book, {
    title: 'Quantus',
    symbol: 'QTC',
    decimals: 12,
    newId: () => hex(randomBytes(32)),
    failure: 'Token(Frozen)',
    answer: ({ body }) =>
      answerCalls(body, ({ method, params }) => {
        const answer = methods[method]
        if (!answer) throw new Refusal(-32601, 'Method not found')
        // Parameters become text, so a missing one arrives as 'undefined' and matches no block
        // hash.
        return answer(String(params[0]), String(params[1]))
      }),
  })
}

/** What happened in a block, each entry with the place of its extrinsic. */
function eventsOf(landed: readonly Landed[]): string {
  const cost = Buffer.from('0284d7170000', 'hex') // weight, class, whether it pays
  // The leading 0 says that the event belongs to an extrinsic, whose place follows; the closing 0
  // is an empty list of topics.
  const event = (place: number, pallet: number, kind: number, ...fields: Uint8Array[]) =>
    Buffer.concat([uint(0, 1), uint(place, 4), uint(pallet, 1), uint(kind, 1), ...fields, uint(0, 1)])
  // A failed transfer yields one event and a successful one yields two. Places start at 1 because
  // the clock's extrinsic has place 0.
  const events = landed.flatMap(({ from, to, amount, failed }, at) => {
    if (failed) return [event(at + 1, 0, 1, Buffer.from('0700', 'hex'), cost)]
    const [sender, recipient] = [fromSs58(from).account, fromSs58(to).account]
    return [event(at + 1, 2, 2, sender, recipient, uint(amount, 16)), event(at + 1, 0, 0, cost)]
  })
  // The count is a compact number in one byte, with room for 63 entries. One successful transfer
  // makes 3 with the clock's event, written as 12.
  return hex(uint((events.length + 1) << 2, 1), event(0, 0, 0, cost), ...events)
}

type Transfer = ReturnType<typeof decode>

function decode(extrinsic: string) {
  const bytes = bytesOf(extrinsic)
  let at = 0
  // `at` moves by the full length even when the bytes run out, so a truncated extrinsic fails the
  // length test at the end.
  const take = (length: number) => bytes.subarray(at, (at += length))
  // SCALE's compact number: the low two bits choose 1, 2 or 4 bytes, or a longer form whose first
  // byte tells the length. 7300 is written 11 72, and 10^12 is 07 followed by five bytes.
  const compact = () => {
    const mode = (bytes[at] ?? 0) & 3
    return mode < 3 ? numberOf(take(2 ** mode)) >> 2n : numberOf(take(Number(numberOf(take(1)) >> 2n) + 4))
  }
  // The left side is read first, so `at` already stands behind the length prefix when the
  // remainder is counted.
  const isWhole = compact() === BigInt(bytes.length - at)
  // The order of the `take` calls is the layout of the extrinsic; moving one shifts all fields
  // after it.
  const [head, sender, scheme, signature, publicKey] = [take(2), take(32), take(1), take(4627), take(2592)]
  const extensionAt = at
  const [era, nonce, tip] = [Number(numberOf(take(2))), Number(compact()), compact(), take(1)]
  const callAt = at
  const [call, recipient, amount] = [hex(take(3)), take(32), compact()]
  const isTransfer = hex(head, scheme) === '0x840000' && ['0x020000', '0x020300'].includes(call)
  if (!isWhole || !isTransfer || at !== bytes.length) throw new Refusal(1001, 'Extrinsic has invalid format')
  return {
    from: toSs58(sender, PREFIX),
    to: toSs58(recipient, PREFIX),
    amount,
    keepAlive: call === '0x020300',
    fee: BigInt(bytes.length) * FEE_PER_BYTE + tip,
    era,
    nonce,
    signature,
    publicKey,
    signed: [bytes.subarray(callAt), bytes.subarray(extensionAt, callAt)],
  }
}

/** The era names its first block only modulo the period, so an expired transfer fails as a bad signature. */
function isSigned({ from, era, signed, signature, publicKey }: Transfer, height: number): boolean {
  // The low four bits give the period and the rest the place within it. Low bits of 5 mean 64
  // blocks; with place 10 at height 100, the first block is 100 - 90 % 64 = 74.
  const period = 2 << (era & 15)
  const birth = height - ((height - (era >> 4)) % period)
  const versions = [uint(RUNTIME.specVersion, 4), uint(RUNTIME.transactionVersion, 4)]
  // The signer must have joined the same parts in the same order: call, extensions, versions,
  // genesis hash, hash of the era's first block, and a zero byte.
  const payload = Buffer.concat([
    ...signed,
    ...versions,
    bytesOf(GENESIS),
    bytesOf(blockHash(birth)),
    uint(0, 1),
  ])
  // The signature alone would only prove that someone holds `publicKey`, so the key must also lead
  // to the sender's account.
  return (
    toSs58(quantusAccountId(publicKey), PREFIX) === from &&
    ml_dsa87.verify(signature, payload, publicKey, { context: CONTEXT })
  )
}

const invalid = (reason: string) => new Refusal(1010, 'Invalid Transaction', reason)
/**
 * Depends on the height alone, so the same height has the same hash at each request.
 */
const blockHash = (number: number) => (number === 0 ? GENESIS : hex(blake2b(uint(number, 4), { dkLen: 32 })))
const hex = (...parts: Uint8Array[]) => `0x${Buffer.concat(parts).toString('hex')}`
const bytesOf = (text: string) => Buffer.from(text.slice(2), 'hex')
/**
 * Little-endian: the bytes 10 27 give 10000, and no bytes give 0.
 */
const numberOf = (bytes: Uint8Array) => bytes.reduceRight((sum, byte) => (sum << 8n) | BigInt(byte), 0n)
/**
 * Little-endian too: 1 in four bytes is 01 00 00 00. The value must not be negative and must fit
 * the length, as nothing is cut off.
 */
const uint = (value: bigint | number, length: number) =>
  Buffer.from(value.toString(16).padStart(length * 2, '0'), 'hex').reverse()
