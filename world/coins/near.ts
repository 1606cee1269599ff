/*
 * Answers NEAR's JSON-RPC calls and an indexer's account pages out of one in-memory ledger. POST
 * bodies go to a table of methods, other requests to the account pages, and both read the same
 * book. A query or a block request hands out a fresh block hash; a transaction sent later must
 * name such a hash, carry a nonce above the signer's last one and bear a valid signature. After
 * these checks its actions are reduced to one payment, which the book lands.
 */
import { createHash, randomBytes } from 'node:crypto'

import { ed25519 } from '@noble/curves/ed25519.js'
import { base58 } from '@scure/base'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls, Refusal } from '#world/jsonRpc.ts'
import { bookChain, createBook, FAUCET, type Book, type Landed, type Payment } from './book.ts'

/**
 * Price of one unit of gas in yoctoNEAR, of which 10^24 make one NEAR. A plain transfer thus costs
 * 450_000_000_000 * 100_000_000 = 4.5 * 10^19, or 0.000045 NEAR, and a contract call 3 * 10^20, or
 * 0.0003 NEAR.
 */
const GAS_PRICE = 100_000_000n
const TRANSFER_GAS = 450_000_000_000n
const CALL_GAS = 3_000_000_000_000n
const STORAGE_MINIMUM = 1_250_000_000_000_000_000_000n
const GIVER = 'relay.near'

/**
 * Amounts are whole numbers of a token's smallest unit, so 1 USDC is 1_000_000 and 1 wNEAR is
 * 10^24. The asset is the contract's account id, and the book keeps token balances under it.
 */
const TOKENS = {
  USDC: {
    asset: '17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1',
    decimals: 6,
    name: 'USD Coin',
  },
  USDT: { asset: 'usdt.tether-token.near', decimals: 6, name: 'Tether USD' },
  wNEAR: { asset: 'wrap.near', decimals: 24, name: 'Wrapped NEAR fungible token' },
  stNEAR: { asset: 'meta-pool.near', decimals: 24, name: 'Staked NEAR' },
}

interface Ledger {
  book: Book
  /**
   * The last nonce taken from each signer. An account that is not in here counts as standing at
   * 170_000_000_000_000, so its first transaction needs at least one more than that.
   */
  nonces: Map<string, bigint>
  /** Who may hold which token. */
  registered: Set<string>
  /**
   * Each hash that was handed out. A transaction naming another one is refused as expired.
   */
  blockHashes: Set<string>
}

/** NEAR's nodes, and the two services that index it. */
export function nearChain(clock: Clock): Chain {
  const ledger: Ledger = {
    book: createBook(clock, 600, 178_000_000),
    nonces: new Map(),
    registered: new Set(),
    blockHashes: new Set(),
  }
  const { book } = ledger
  // Built once, so that the calls share this ledger: a hash given out by one call is recognised by
  // the next.
  const methods = nearMethods(ledger)
  return bookChain(book, {
    title: 'NEAR',
    symbol: 'NEAR',
    decimals: 24,
    tokens: TOKENS,
    newId: () => base58.encode(randomBytes(32)),
    answer: ({ method, path, query, body }) => {
      if (method === 'POST')
        return answerCalls(body, (call) => {
          // An unknown name gets JSON-RPC's own code for a missing method, not the server error
          // that NEAR's refusals carry.
          const found = methods[call.method]
          if (!found) throw new Refusal(-32601, 'Method not found', call.method)
          return found(call.params[0] as Named)
        })
      // A path such as /v1/account/a.near/txns splits into an empty text, v1, account, a.near and
      // txns, hence the skipped first place.
      const [, version, kind, id = '', what] = path.split('/')
      const owner = decodeURIComponent(id)
      if (version !== 'v1' || kind !== 'account') return undefined
      if (what === 'staking') return Response.json({ account_id: owner, pools: [] })
      if (what === 'ft') {
        const tokens = book.held(owner).map(([contract_id, amount]) => ({
          contract_id,
          balance: amount.toString(),
          last_update_block_height: null,
        }))
        return Response.json({ account_id: owner, tokens })
      }
      if (what !== 'txns') return undefined
      // Without per_page a page has 25 entries.
      const page = book.of(owner).slice(0, Number(query.get('per_page') ?? 25))
      return Response.json({ cursor: null, txns: page.map(historyEntry) })
    },
  })
}

type Named = Record<string, string>

/** An error as NEAR's nodes give it: the cause has a name, and the data tells more. */
const refusal = (cause: string, data: unknown, info: object = {}) =>
  new Refusal(-32000, 'Server error', data, { name: 'HANDLER_ERROR', cause: { name: cause, info } })

/**
 * The table is keyed by RPC method name, and its query entry looks up a second table by
 * request_type. What these closures throw as a Refusal is the error the caller gets.
 */
function nearMethods(ledger: Ledger): Record<string, (params: Named) => unknown> {
  const { book, nonces } = ledger
  // Makes up a new hash each time and remembers it before giving it away, because a client signs
  // its next transaction against the hash it got here.
  const at = () => {
    const block_hash = base58.encode(randomBytes(32))
    ledger.blockHashes.add(block_hash)
    return { block_hash, block_height: book.height() }
  }
  const known = (account: string) => {
    // The token contracts count as existing even if the book has no entry for them.
    const isContract = Object.values(TOKENS).some(({ asset }) => asset === account)
    if (!book.exists(account) && !isContract)
      throw refusal('UNKNOWN_ACCOUNT', `account ${account} does not exist while viewing`, {
        requested_account_id: account,
      })
  }
  // An account named by 64 lowercase hex digits is its own ed25519 public key, so the key can be
  // computed from the name. Other names, such as wrap.near, have none.
  const keyOf = (account: string) =>
    /^[0-9a-f]{64}$/.test(account) ? `ed25519:${base58.encode(Buffer.from(account, 'hex'))}` : undefined
  // Clients sign with this nonce plus one. Number is exact here as long as nonces stay below 2^53,
  // about 9 * 10^15.
  const accessKey = (account: string) => ({
    nonce: Number(nonces.get(account) ?? 170_000_000_000_000n),
    permission: 'FullAccess',
  })

  const queries: Record<string, (params: Named) => object> = {
    view_account: ({ account_id = '' }) => {
      known(account_id)
      const amount = book.balance(account_id).toString()
      return { amount, locked: '0', code_hash: '1'.repeat(32), storage_usage: 182, storage_paid_at: 0 }
    },
    view_access_key: ({ account_id = '', public_key }) => {
      known(account_id)
      if (public_key !== keyOf(account_id))
        throw refusal('UNKNOWN_ACCESS_KEY', `access key ${public_key} does not exist while viewing`, {
          public_key,
        })
      return accessKey(account_id)
    },
    // Gives an empty list, not an error, for an existing account whose name is no key.
    view_access_key_list: ({ account_id = '' }) => {
      known(account_id)
      const public_key = keyOf(account_id)
      return { keys: public_key ? [{ public_key, access_key: accessKey(account_id) }] : [] }
    },
    call_function: ({ account_id = '', method_name = '', args_base64 = '' }) => {
      // Missing arguments decode to an empty text, which JSON.parse would reject, so they are read
      // as an empty object.
      const args = JSON.parse(Buffer.from(args_base64, 'base64').toString() || '{}') as Named
      const result = viewToken(ledger, account_id, method_name, args)
      // NEAR returns a contract's answer as the bytes of its JSON text: null becomes 110, 117,
      // 108, 108.
      return { logs: [], result: [...Buffer.from(JSON.stringify(result))] }
    },
  }

  return {
    query: (params) => {
      const found = queries[params['request_type'] ?? '']
      if (!found) throw new Refusal(-32602, 'Invalid params')
      // The query runs first, so a refused one throws before a block hash is issued.
      return { ...found(params), ...at() }
    },
    gas_price: () => ({ gas_price: GAS_PRICE.toString() }),
    EXPERIMENTAL_protocol_config: () => ({
      chain_id: 'mainnet',
      min_gas_price: GAS_PRICE.toString(),
      runtime_config: {},
    }),
    status: () => ({
      chain_id: 'mainnet',
      sync_info: { latest_block_height: book.height(), syncing: false },
    }),
    block: () => {
      const { block_hash, block_height } = at()
      // The clock counts milliseconds and NEAR nanoseconds, hence the factor of a million.
      return { header: { hash: block_hash, height: block_height, timestamp: book.now() * 1_000_000 } }
    },
    validators: () => ({ current_validators: [], next_validators: [], epoch_height: 4_000 }),
    tx: ({ tx_hash = '' }) => {
      const found = book.find(tx_hash)
      if (!found)
        throw refusal('UNKNOWN_TRANSACTION', `Transaction ${tx_hash} doesn't exist`, {
          requested_transaction_hash: tx_hash,
        })
      return outcome(found)
    },
    broadcast_tx_commit: async (signed) => {
      // This method's first parameter is the base64 text itself, not an object with names, which
      // is why the cast is needed.
      const payment = await accept(ledger, Buffer.from(signed as unknown as string, 'base64'))
      // Falls back to the payment just accepted in case the book doesn't find it under its id.
      return outcome(book.find(payment.id) ?? payment)
    },
  }
}

/**
 * A token payment names the contract as its receiver, since that is whom the transaction was
 * addressed to; the person who gets the tokens appears only in the call's arguments. A failure is
 * reported inside a final outcome, not as an RPC error.
 */
function outcome({ id, from, to, asset, failed }: Payment): object {
  const Failure = { ActionError: { index: 0, kind: { FunctionCallError: { ExecutionError: failed } } } }
  return {
    final_execution_status: 'FINAL',
    status: failed === undefined ? { SuccessValue: '' } : { Failure },
    transaction: { hash: id, signer_id: from, receiver_id: asset ?? to },
    receipts_outcome: [],
  }
}

/**
 * Serves both call_function and the registration check of a token transfer. A contract that isn't
 * in TOKENS leaves symbol and token undefined, passes the token branches and ends in the refusal
 * at the bottom.
 */
function viewToken({ book, registered }: Ledger, contract: string, method: string, args: Named): unknown {
  const [symbol, token] = Object.entries(TOKENS).find(([, one]) => one.asset === contract) ?? []
  const account = args['account_id'] ?? ''
  if (token && method === 'ft_metadata')
    return { spec: 'ft-1.0.0', name: token.name, symbol, decimals: token.decimals, icon: null }
  if (token && method === 'ft_balance_of') return book.balance(account, contract).toString()
  if (token && method === 'storage_balance_bounds')
    return { min: STORAGE_MINIMUM.toString(), max: STORAGE_MINIMUM.toString() }
  if (token && method === 'storage_balance_of') {
    // Holding a balance counts as being registered, so an account that was funded with a token
    // needs no storage deposit. Null is the contract's way of saying that an account is not
    // registered.
    const holds = registered.has(`${contract} ${account}`) || book.balance(account, contract) > 0n
    return holds ? { total: STORAGE_MINIMUM.toString(), available: '0' } : null
  }
  if (contract === TOKENS.stNEAR.asset && method === 'get_contract_state')
    return { st_near_price: '1380000000000000000000000' }
  throw refusal('NO_CONTRACT_CODE', `${contract} has no ${method} here`, { contract_account_id: contract })
}

/**
 * The part of the library's decoded transaction that is used here. Only ed25519 keys are read;
 * another type leaves the key undefined, and the transaction is refused.
 */
interface Draft {
  signerId: string
  receiverId: string
  nonce: bigint
  blockHash: Uint8Array
  publicKey: { ed25519Key?: { data: Uint8Array } }
  actions: {
    transfer?: { deposit: bigint }
    functionCall?: { methodName: string; args: Uint8Array; gas: bigint; deposit: bigint }
  }[]
}

/** Checks a transaction as the network does and carries it out. */
async function accept(ledger: Ledger, bytes: Uint8Array): Promise<Payment> {
  const { book, nonces, blockHashes } = ledger
  // The one await in this function. From here to the storing of the nonce nothing else can run, so
  // two copies handed in together cannot both pass the nonce check.
  const { decodeSignedTransaction, encodeTransaction } = await import('@near-js/transactions')
  const invalid = (why: unknown) =>
    refusal('INVALID_TRANSACTION', { TxExecutionError: { InvalidTxError: why } })
  const signed = decodeSignedTransaction(bytes)
  const draft = signed.transaction as unknown as Draft
  // The signature covers the SHA-256 of the unsigned transaction, and the same hash in base58
  // becomes the transaction's id.
  const hash = createHash('sha256').update(encodeTransaction(signed.transaction)).digest()
  const { signerId: from, nonce } = draft
  const key = draft.publicKey.ed25519Key?.data
  const signature = (signed.signature as unknown as { ed25519Signature?: { data: Uint8Array } })
    .ed25519Signature
  if (!book.exists(from)) throw invalid({ SignerDoesNotExist: { signer_id: from } })
  // The signer's name has to be the hex of the signing key. This keeps anybody from signing for
  // another account, and it means that named accounts cannot sign.
  if (!key || Buffer.from(key).toString('hex') !== from)
    throw invalid({ InvalidAccessKeyError: { AccessKeyNotFound: { account_id: from } } })
  if (!signature || !ed25519.verify(Uint8Array.from(signature.data), hash, Uint8Array.from(key)))
    throw invalid('InvalidSignature')
  // Equal is refused too, so a transaction handed in again fails here with InvalidNonce.
  const last = nonces.get(from) ?? 170_000_000_000_000n
  if (nonce <= last) throw invalid({ InvalidNonce: { tx_nonce: Number(nonce), ak_nonce: Number(last) } })
  if (!blockHashes.has(base58.encode(Uint8Array.from(draft.blockHash)))) throw invalid('Expired')
  const payment = carryOut(ledger, base58.encode(hash), draft)
  // A token amount is left out because it is counted in other units and paid from another balance.
  // Sending 1 NEAR costs 10^24 + 4.5 * 10^19, while a token transfer costs its fee alone.
  const cost = (payment.fee ?? 0n) + (payment.asset ? 0n : payment.amount)
  if (cost > book.balance(from))
    throw invalid({
      NotEnoughBalance: { signer_id: from, balance: String(book.balance(from)), cost: String(cost) },
    })
  // Stored after the last check, so a refused transaction doesn't use up its nonce. One whose
  // token transfer failed does, and it is landed with its fee.
  nonces.set(from, nonce)
  book.take(() => book.land(payment))
  return payment
}

/** What the actions come to: one payment of coins or of a token, for which the receiver may be registered first. */
function carryOut(ledger: Ledger, id: string, { signerId: from, receiverId, actions }: Draft): Payment {
  const calls = actions.flatMap(({ functionCall }) => functionCall ?? [])
  const transfer = actions[0]?.transfer
  if (transfer && actions.length === 1)
    return { id, from, to: receiverId, amount: transfer.deposit, fee: TRANSFER_GAS * GAS_PRICE }
  let payment: Payment = { id, from, to: receiverId, amount: 0n, asset: receiverId }
  let fee = 0n
  for (const { methodName, args, deposit } of calls) {
    const named = JSON.parse(Buffer.from(args).toString()) as Named
    // The attached deposit is counted into the fee. A storage deposit of 0.00125 NEAR followed by
    // a transfer with 1 yoctoNEAR comes to 0.0006 + 0.00125 NEAR and that 1 yoctoNEAR.
    fee += CALL_GAS * GAS_PRICE + deposit
    if (methodName === 'storage_deposit')
      ledger.registered.add(`${receiverId} ${named['account_id'] ?? from}`)
    else if (methodName === 'ft_transfer')
      payment = { ...payment, to: named['receiver_id'] ?? '', amount: BigInt(named['amount'] ?? 0) }
    else throw refusal('NO_CONTRACT_CODE', `${receiverId} has no ${methodName} here`)
  }
  // Asked after the loop, so that a registration made in the same transaction counts. For a
  // receiver that is no known token this throws, and nothing is landed.
  const receiver = viewToken(ledger, receiverId, 'storage_balance_of', { account_id: payment.to })
  // Lack of tokens is reported before a missing registration. Either one marks the payment as
  // failed instead of throwing.
  const failed =
    payment.amount > ledger.book.balance(from, receiverId)
      ? 'Smart contract panicked: The account doesn’t have enough balance'
      : receiver === null
        ? `Smart contract panicked: The account ${payment.to} is not registered`
        : undefined
  return { ...payment, fee, ...(failed ? { failed } : {}) }
}

/**
 * Amounts and times are turned into numbers or texts because JSON cannot hold a bigint. Money from
 * the faucet is shown as coming from the relay account.
 */
function historyEntry({ id, from, to, amount, asset, failed, atMs }: Landed): object {
  return {
    transaction_hash: id,
    predecessor_account_id: from === FAUCET ? GIVER : from,
    receiver_account_id: asset ?? to,
    actions: [
      asset
        ? { action: 'FUNCTION_CALL', method: 'ft_transfer', deposit: 1 }
        : { action: 'TRANSFER', method: null, deposit: Number(amount) },
    ],
    block_timestamp: String(atMs * 1_000_000),
    outcomes: { status: failed === undefined },
  }
}
