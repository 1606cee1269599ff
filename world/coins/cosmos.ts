/*
 * Answers the REST calls of a Cosmos chain from a book of balances. A transaction is decoded into
 * a sender, a fee, a payment and perhaps swap terms; simulating works out the outcome and stops
 * there, while broadcasting tests it as a node would and hands it to the book for a block. Two
 * sequence maps are kept, since the node counts a payment when it takes it but tells accounts the
 * number as of their last block. Payments that land are then found by id, with their events worked
 * out again from the payment.
 */
import { createHash, randomBytes } from 'node:crypto'

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { ripemd160 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { bech32 } from '@scure/base'
import type { SignDoc } from 'cosmjs-types/cosmos/tx/v1beta1/tx'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook, movesOf, swapped, type Payment, type SwapTerms } from './book.ts'

/**
 * `denom` is the smallest unit and `decimals` relates it to `symbol`: with 6 decimals, 1 ATOM is
 * 1,000,000 uatom. `chainId` is part of what gets signed, and `prefix` starts each address.
 */
export interface CosmosNetwork {
  title: string
  symbol: string
  decimals: number
  denom: string
  prefix: string
  chainId: string
  /** The least fee for one unit of gas, in the denom. */
  gasPrice: number
  /** Keys, digests and addresses are made as on EVM networks. */
  likeEvm?: boolean
  tokens?: Readonly<Record<string, { asset: string; decimals: number }>>
}

/**
 * `isSigned` waits for the account number because the signature covers it, yet the transaction
 * doesn't carry it; the chain has to supply it.
 */
interface Sent {
  id: string
  from: string
  sequence: number
  gas: bigint
  fee: bigint
  payment: Payment
  terms: SwapTerms | undefined
  isSigned: (accountNumber: number) => boolean
}

/** The REST server of a Cosmos chain that knows plain payments and a pool's `swap_and_action`. */
export function cosmosChain(clock: Clock, network: CosmosNetwork): Chain {
  const { denom, chainId, gasPrice, likeEvm = false, tokens = {} } = network
  const book = createBook(clock, 6_000, 26_000_000)
  /** The next number of each account by what the node has taken, and by its last block, which is all that it tells. */
  const [sequences, told] = [new Map<string, number>(), new Map<string, number>()]
  // An account's number is its place in this list, given when first asked for: 3,000,000, then
  // 3,000,001. Entries must never be removed or reordered, or signatures made with the old numbers
  // would fail.
  const numbers: string[] = []
  const numberOf = (owner: string) => {
    if (!numbers.includes(owner)) numbers.push(owner)
    return 3_000_000 + numbers.indexOf(owner)
  }
  // The chain's own coin comes first, and assets with nothing left are dropped, so an empty
  // account gives an empty list.
  const balances = (owner: string) =>
    [[denom, book.balance(owner)] as const, ...book.held(owner)]
      .filter(([, amount]) => amount > 0n)
      .map(([name, amount]) => ({ denom: name, amount: amount.toString() }))
  // The sequence is the one of the last block. While blocks are paused it lags behind what
  // `broadcast` expects, so a sender with a payment waiting must count on by itself.
  const account = (owner: string) => {
    const base = {
      address: owner,
      pub_key: null,
      account_number: String(numberOf(owner)),
      sequence: String(told.get(owner) ?? 0),
    }
    // Injective wraps the plain account in one of its own type instead of spreading its fields.
    return likeEvm
      ? { '@type': '/injective.types.v1beta1.EthAccount', base_account: base, code_hash: '' }
      : { '@type': '/cosmos.auth.v1beta1.BaseAccount', ...base }
  }

  /** What a block would make of it now. A contract that isn't the pool keeps what it gets. */
  const settled = ({ from, fee, payment, terms }: Sent): Payment => {
    // The fee is paid in the chain's own coin, so it lowers what can be sent of that coin but not
    // of a token. With 1,000,000 held and a fee of 5,000, at most 995,000 can go.
    const owned = book.balance(from, payment.asset) - (payment.asset ? 0n : fee)
    if (payment.amount > owned)
      return { ...payment, failed: poor(owned, payment.amount, payment.asset ?? denom) }
    // Terms count just for the pool's address. Without them `swapped` hands the payment back
    // unchanged.
    return swapped(book, payment, payment.to === book.pool?.address ? terms : undefined)
  }

  /** The bank's events: every balance that changes. */
  const eventsOf = (payment: Payment) =>
    movesOf(payment).map(({ owner, asset, by }) => {
      // Sending 100 with a fee of 5 gives three events: the sender spends 5, the sender spends 100
      // and the receiver gets 100. Amounts carry no sign, so the type tells the direction.
      const [type, who] = by < 0n ? ['coin_spent', 'spender'] : ['coin_received', 'receiver']
      const amount = `${by < 0n ? -by : by}${asset || denom}`
      const attributes = Object.entries({ [who as string]: owner, amount })
      return { type, attributes: attributes.map(([key, value]) => ({ key, value, index: true })) }
    })

  // Neither the sequence, the fee nor the signature is tested here, and nothing lands, so a wallet
  // can ask before it signs. A payment that would fail comes back as status 400 with the reason.
  const simulate = async (bytes: Uint8Array): Promise<Response | undefined> => {
    const sent = await read(bytes, network)
    if (!sent) return undefined
    const payment = settled(sent)
    if (payment.failed !== undefined)
      return Response.json(
        { code: 2, message: `failed to execute message; message index: 0: ${payment.failed}`, details: [] },
        { status: 400 },
      )
    // The gas used is the same for each payment; it doesn't depend on the message.
    return Response.json({
      gas_info: { gas_wanted: '0', gas_used: '612345' },
      result: { data: '', log: '', events: eventsOf(payment), msg_responses: [] },
    })
  }

  // The order of the tests decides which error a sender sees: unknown account, low fee, wrong
  // sequence, bad signature, then a fee that can't be paid. A repeated transaction thus fails on
  // its sequence before its signature is looked at. A refusal changes neither the book nor the
  // sequences.
  const broadcast = async (bytes: Uint8Array): Promise<Response | undefined> => {
    const sent = await read(bytes, network)
    if (!sent) return undefined
    const { id, from, sequence, gas, fee } = sent
    const answer = (code: number, raw_log: string) =>
      Response.json({ tx_response: { height: '0', txhash: id, codespace: code ? 'sdk' : '', code, raw_log } })
    const expected = sequences.get(from) ?? 0
    // Rounded up, so a fraction of a unit costs a whole one: 200,000 gas at 0.005 needs 1,000, and
    // 200,001 gas needs 1,001.
    const least = BigInt(Math.ceil(Number(gas) * gasPrice))
    if (!book.exists(from)) return answer(9, `account ${from} not found: unknown address`)
    if (fee < least)
      return answer(13, `insufficient fees; got: ${fee}${denom} required: ${least}${denom}: insufficient fee`)
    // Numbers that are too high are refused as well as used ones; payments can't be taken out of
    // order.
    if (sequence !== expected)
      return answer(
        32,
        `account sequence mismatch, expected ${expected}, got ${sequence}: incorrect account sequence`,
      )
    if (!sent.isSigned(numberOf(from)))
      return answer(
        4,
        `signature verification failed; please verify account number (${numberOf(from)}) and chain-id (${chainId}): unauthorized`,
      )
    // Just the fee must be covered at this point; the amount is weighed in the block.
    if (fee > book.balance(from)) return answer(5, poor(book.balance(from), fee, denom))
    // The number is used up as soon as the node takes the payment, even if the block fails it.
    // That lets a second payment, numbered one higher, follow while the first still waits.
    sequences.set(from, sequence + 1)
    // Only the block runs the payment itself: what is too much is taken and fails there.
    book.take(() => {
      // Told together with the landing, so the account never shows a sequence whose payment is
      // still waiting.
      told.set(from, sequence + 1)
      // Settled when the work runs, not when it was queued: earlier payments may have changed the
      // balance or the pool's price meanwhile.
      book.land(settled(sent))
    })
    return answer(0, '')
  }

  // Ids are kept in upper case, so either case finds them. A payment still waiting for its block
  // isn't in the book and gives 404.
  const lookUp = (id: string): Response => {
    const found = book.find(id.toUpperCase())
    if (!found) return notFound(`tx not found: ${id}`)
    const { failed, height, atMs } = found
    // The events come from the landed payment itself, so a failed one shows just its fee being
    // spent.
    const state = { code: failed ? 5 : 0, raw_log: failed ?? '', events: eventsOf(found) }
    const timestamp = new Date(atMs).toISOString()
    return Response.json({ tx_response: { height: String(height), txhash: id, ...state, timestamp } })
  }

  return bookChain(book, {
    title: network.title,
    symbol: network.symbol,
    decimals: network.decimals,
    tokens,
    // Written like the ids that `read` makes: 32 bytes as 64 upper-case hex digits.
    newId: () => randomBytes(32).toString('hex').toUpperCase(),
    failure: poor(0n, 1n, denom),
    answer: ({ method, path, body }) => {
      // The path starts with a slash, so the first part is empty:
      // `/cosmos/bank/v1beta1/balances/x` gives `bank`, `balances` and `x`.
      const [, , module, , what, id = ''] = path.split('/') // /cosmos/<module>/v1beta1/…
      if (module === 'bank' && what === 'balances')
        return Response.json({ balances: balances(id), pagination: { next_key: null, total: '1' } })
      if (module === 'auth' && what === 'accounts')
        return book.exists(id) ? Response.json({ account: account(id) }) : notFound(`account ${id} not found`)
      if (module !== 'tx') return undefined
      // A function, so that the body is parsed just for the calls that post a transaction; a
      // look-up by id needs none.
      const bytes = () => Buffer.from((JSON.parse(body) as { tx_bytes: string }).tx_bytes, 'base64')
      if (what === 'simulate') return simulate(bytes())
      if (what !== 'txs') return undefined
      return method === 'POST' ? broadcast(bytes()) : lookUp(id)
    },
  })
}

/**
 * Used at the door for a fee and in the block for an amount, so both read alike.
 */
const poor = (has: bigint, needs: bigint, denom: string) =>
  `spendable balance ${has}${denom} is smaller than ${needs}${denom}: insufficient funds`

const notFound = (message: string) => Response.json({ code: 5, message, details: [] }, { status: 404 })

/**
 * Takes a transaction with exactly one message of a known kind, a signer with a public key and at
 * least one coin. For other contents it gives undefined, which the callers pass on as no answer.
 */
async function read(bytes: Uint8Array, network: CosmosNetwork): Promise<Sent | undefined> {
  const { AuthInfo, SignDoc, TxBody, TxRaw } = await import('cosmjs-types/cosmos/tx/v1beta1/tx')
  const { PubKey } = await import('cosmjs-types/cosmos/crypto/secp256k1/keys')
  const raw = TxRaw.decode(bytes)
  const { messages, memo } = TxBody.decode(raw.bodyBytes)
  const [message, second] = messages
  const { signerInfos, fee } = AuthInfo.decode(raw.authInfoBytes)
  const [signer] = signerInfos
  const order = message && (await readMessage(message))
  if (!order || second || !signer?.publicKey) return undefined
  const { fromAddress, toAddress, amount, terms } = order
  const [coin] = amount
  if (!coin) return undefined
  const key = PubKey.decode(signer.publicKey.value).key
  // The hash covers the whole transaction, signatures included, so sending the same bytes again
  // gives the same id.
  const id = createHash('sha256').update(bytes).digest('hex').toUpperCase()
  const paid = BigInt(fee?.amount[0]?.amount ?? 0)
  return {
    id,
    from: fromAddress,
    sequence: Number(signer.sequence),
    gas: fee?.gasLimit ?? 0n,
    fee: paid,
    terms,
    payment: {
      id,
      from: fromAddress,
      to: toAddress,
      amount: BigInt(coin.amount),
      fee: paid,
      ...(memo && { memo }),
      ...(coin.denom === network.denom ? {} : { asset: coin.denom }),
    },
    // The signed document is rebuilt from the very bytes that came in, as encoding them anew could
    // differ. The chain id is the network's own, so a signature made for another chain fails.
    isSigned: (accountNumber) => {
      const { bodyBytes, authInfoBytes, signatures } = raw
      const { chainId } = network
      const doc: SignDoc = { bodyBytes, authInfoBytes, chainId, accountNumber: BigInt(accountNumber) }
      // A valid signature isn't enough: its key must also belong to the address that pays.
      const own = addressOf(key, network) === fromAddress
      return own && isSignedBy(key, SignDoc.encode(doc).finish(), signatures[0], network)
    },
  }
}

interface SwapAndAction {
  min_asset: { native: { amount: string } }
  post_swap_action: { transfer: { to_address: string } }
}

/**
 * Brings a bank payment and a contract call into one shape: the contract becomes the receiver and
 * the funds become the amount. A contract call must carry `swap_and_action`, as its terms are read
 * straight from there.
 */
async function readMessage({ typeUrl, value }: { typeUrl: string; value: Uint8Array }) {
  const { MsgSend } = await import('cosmjs-types/cosmos/bank/v1beta1/tx')
  if (typeUrl === MsgSend.typeUrl) return { ...MsgSend.decode(value), terms: undefined }
  const { MsgExecuteContract } = await import('cosmjs-types/cosmwasm/wasm/v1/tx')
  if (typeUrl !== MsgExecuteContract.typeUrl) return undefined
  const { sender, contract, funds, msg } = MsgExecuteContract.decode(value)
  const { swap_and_action: swap } = JSON.parse(Buffer.from(msg).toString()) as {
    swap_and_action: SwapAndAction
  }
  const terms = {
    receiver: swap.post_swap_action.transfer.to_address,
    minOut: BigInt(swap.min_asset.native.amount),
  }
  return { fromAddress: sender, toAddress: contract, amount: funds, terms }
}

/**
 * The EVM way hashes the uncompressed key without its leading format byte, 64 bytes, and keeps the
 * last 20 of the 32 that come out. The usual way gives 20 bytes too, so both addresses are equally
 * long after the prefix.
 */
function addressOf(key: Uint8Array, { prefix, likeEvm }: CosmosNetwork): string {
  const hash = likeEvm
    ? keccak_256(secp256k1.Point.fromBytes(key).toBytes(false).slice(1)).slice(12)
    : ripemd160(sha256(key))
  return bech32.encode(prefix, bech32.toWords(hash))
}

function isSignedBy(
  key: Uint8Array,
  text: Uint8Array,
  signature: Uint8Array | undefined,
  { likeEvm }: CosmosNetwork,
): boolean {
  // The digest is made here because it differs by network; `prehash: false` keeps the library from
  // hashing it a second time. The signature must be 64 bytes, two numbers of 32 each, and a
  // missing one counts as invalid.
  const digest = likeEvm ? keccak_256(text) : sha256(text)
  return signature?.length === 64 && secp256k1.verify(signature, digest, key, { prehash: false })
}
