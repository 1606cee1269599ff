/*
 * Plays a Starknet JSON-RPC node on top of a book of payments. A POST body is split into calls,
 * and each name is looked up in the table that starknetMethods builds over one shared ledger of
 * balances, accounts, taken hashes and contract models. Reads are answered from that ledger. A
 * deployment or an invocation is hashed again from its fields, checked for signature, nonce and
 * funds, and handed to take, which reserves its place and works out the moves when the book runs
 * it. An account must be funded and deployed before it can invoke.
 */
import { randomBytes } from 'node:crypto'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls, Refusal } from '#world/jsonRpc.ts'
import { bookChain, createBook, type Book, type Payment } from './book.ts'
import { type Contract, felt, feltsOf, runCalls, starknetAddress } from './starknetCalls.ts'

const CHAIN_ID = '0x534e5f4d41494e'
/**
 * Keep this in the padded lower-case form that starknetAddress gives, since assetOf and carryOut
 * compare it as text.
 */
const STRK = '0x04718f5a0fc34cc1af16a1cdee98ffb20c31f5cd61d6ab07201858f4287c938d'
/** What every transaction uses of each resource, and its price in fri. */
const GAS = {
  l1_gas: { amount: 0n, price: 50_000_000_000_000n },
  l1_data_gas: { amount: 200n, price: 1_000_000_000_000n },
  l2_gas: { amount: 1_000_000n, price: 4_000_000_000n },
}
/**
 * 0 + 200 × 10^12 + 1,000,000 × 4 × 10^9 comes to 4.2 × 10^15 fri, or 0.0042 STRK.
 */
const FEE = Object.values(GAS).reduce((sum, { amount, price }) => sum + amount * price, 0n)

/** Tokens by symbol. The one that pays the fees is the book's own coin. */
export const STARKNET_TOKENS = {
  STRK: { asset: STRK, decimals: 18, name: 'Starknet Token' },
  ETH: {
    asset: '0x049d36570d4e46f48e99674bd3fcc84644ddd6b96f7c741b1562b82f9e004dc7',
    decimals: 18,
    name: 'Ether',
  },
  USDC: {
    asset: '0x033068f6539f8e6e6b131e6b2b814e6c34a5224bc66947c47dab9dfee93b35fb',
    decimals: 6,
    name: 'USD Coin',
  },
  'USDC.e': {
    asset: '0x053c91253bc9682c04929ca02ed00b3e423f6710d2ee7e0d5ebb06f3ecf368a8',
    decimals: 6,
    name: 'Bridged USDC',
  },
  USDT: {
    asset: '0x068f5c6a61780768455de69077e07e89787839bf8166decfbf92b645209c0fb8',
    decimals: 6,
    name: 'Tether USD',
  },
}

/** No list has it. It knows only `balanceOf`, and its name is too long for one felt. */
export const UNLISTED_TOKEN = {
  asset: `0x0${'5a'.repeat(31)}1`,
  decimals: 18,
  name: 'The Slow and Patient Starknet Tortoise',
}
const CONTRACTS = { ...STARKNET_TOKENS, SLOW: UNLISTED_TOKEN }

interface Sent {
  type: 'INVOKE' | 'DEPLOY_ACCOUNT'
  sender_address: string
  calldata: string[]
  signature: string[]
  nonce: string
  class_hash: string
  contract_address_salt: string
  constructor_calldata: string[]
  resource_bounds: Record<string, { max_amount: string; max_price_per_unit: string }>
}
interface Account {
  publicKey: string
  classHash: string
  nonce: bigint
}
interface Ledger {
  book: Book
  accounts: Map<string, Account>
  /** The hashes that were taken, and their places as "account nonce". */
  taken: Set<string>
  models: Map<string, Contract>
}
type Moves = readonly Omit<Payment, 'id'>[]
type Sdk = typeof import('starknet')

export interface StarknetChain extends Chain {
  deploy: (address: string, contract: Contract) => void
}

/** A Starknet node whose accounts are contracts that move the tokens known here. */
export function starknetChain(clock: Clock): StarknetChain {
  const ledger: Ledger = {
    book: createBook(clock, 2_000, 4_100_000),
    accounts: new Map(),
    taken: new Set(),
    models: new Map(),
  }
  const chain = bookChain(ledger.book, {
    title: 'Starknet',
    symbol: 'STRK',
    decimals: 18,
    tokens: CONTRACTS,
    // 31 bytes are 248 bits, which stay below the prime that limits a felt.
    newId: () => felt(BigInt(`0x${randomBytes(31).toString('hex')}`)),
    answer: async ({ method, body }) => {
      if (method !== 'POST') return undefined
      const methods = starknetMethods(ledger, await import('starknet'))
      return answerCalls(body, ({ method: name, params }) => {
        const found = methods[name]
        if (!found) throw new Refusal(-32601, 'Method not found')
        return found(...(params as never[]))
      })
    },
  })
  return {
    ...chain,
    // The address must come in the padded form, because runCalls looks models up by it.
    deploy: (address, contract) => void ledger.models.set(address, contract),
    // Padding the address puts the money under the same key that view and invoke read.
    fund: async (to, ...rest) => chain.fund(starknetAddress(to), ...rest),
  }
}

function starknetMethods(ledger: Ledger, sdk: Sdk): Record<string, (...params: never[]) => unknown> {
  const { book, accounts } = ledger
  const contract = (address: string) => {
    const found = accounts.get(starknetAddress(address))
    if (!found) throw new Refusal(20, 'Contract not found')
    return found
  }
  return {
    starknet_chainId: () => CHAIN_ID,
    starknet_specVersion: () => '0.8.1',
    starknet_blockNumber: () => book.height(),
    starknet_getClassHashAt: (_block: string, address: string) => {
      return tokenAt(address)
        ? '0x4ad3c1dc8413453db314497945b6903e1c766495a1e60492d44da9c2a986e4b'
        : contract(address).classHash
    },
    starknet_getNonce: (_block: string, address: string) => felt(contract(address).nonce),
    starknet_call: (call: { contract_address: string; entry_point_selector: string; calldata: string[] }) =>
      view(book, sdk, call),
    starknet_estimateFee: ({ request }: { request: Sent[] }) =>
      request.map((sent, place) => {
        // Just the first entry needs a deployed sender: a later one may follow the deployment that
        // stands before it in the same request.
        if (sent.type === 'INVOKE' && place === 0) contract(sent.sender_address)
        // The fee is left out, so sending the whole STRK balance still gets an estimate, though
        // invoke would revert it once FEE is added.
        const made = sent.type === 'INVOKE' && carryOut(ledger, sdk, sent, 0n)
        if (typeof made === 'string')
          throw new Refusal(41, 'Transaction execution error', {
            transaction_index: place,
            execution_error: made,
          })
        const used = Object.entries(GAS).flatMap(([name, { amount, price }]) => [
          [`${name}_consumed`, felt(amount)],
          [`${name}_price`, felt(price)],
        ])
        return { ...(Object.fromEntries(used) as object), overall_fee: felt(FEE), unit: 'FRI' }
      }),
    starknet_addDeployAccountTransaction: ({ deploy_account_transaction: sent }: Record<string, Sent>) =>
      sent && deploy(ledger, sdk, sent),
    starknet_addInvokeTransaction: ({ invoke_transaction: sent }: Record<string, Sent>) =>
      sent && invoke(ledger, sdk, sent),
    starknet_getTransactionReceipt: (id: string) => {
      const found = book.find(id)
      if (!found) throw new Refusal(29, 'Transaction hash not found')
      const { failed, fee = 0n, height } = found
      return {
        transaction_hash: id,
        actual_fee: { amount: felt(fee), unit: 'FRI' },
        block_number: height,
        finality_status: 'ACCEPTED_ON_L2',
        ...(failed
          ? { execution_status: 'REVERTED', revert_reason: failed }
          : { execution_status: 'SUCCEEDED' }),
      }
    },
  }
}

function view(
  book: Book,
  { byteArray, CallData, hash, shortString }: Sdk,
  call: { contract_address: string; entry_point_selector: string; calldata: string[] },
): string[] {
  const [symbol, token] = tokenAt(call.contract_address) ?? []
  if (!token || !symbol) throw new Refusal(20, 'Contract not found')
  const is = (name: string) => BigInt(hash.getSelectorFromName(name)) === BigInt(call.entry_point_selector)
  const isUnlisted = token === UNLISTED_TOKEN
  if ((is('balance_of') && !isUnlisted) || is('balanceOf')) {
    const balance = book.balance(starknetAddress(call.calldata[0] ?? '0x0'), assetOf(token.asset))
    return feltsOf(balance)
  }
  if (is('symbol')) return [shortString.encodeShortString(symbol)]
  // Its 38 characters exceed the 31 that fit in one felt, so it goes out as a byte array: one full
  // word and 7 characters over.
  if (is('name') && isUnlisted) return CallData.toHex([byteArray.byteArrayFromString(token.name)] as never)
  if (is('name')) return [shortString.encodeShortString(token.name)]
  if (is('decimals')) return [felt(BigInt(token.decimals))]
  throw new Refusal(21, 'Requested entrypoint does not exist in the contract')
}

/**
 * Compares numbers rather than text, so leading zeros and letter case make no difference; gives
 * the symbol with the token.
 */
export const tokenAt = (address: string) =>
  Object.entries(CONTRACTS).find(([, { asset }]) => BigInt(asset) === BigInt(address))
/** The token that pays the fees is kept as the coin. */
const assetOf = (asset: string) => (asset === STRK ? undefined : asset)

/** What a transaction's calls would move as things stand, or why they revert. */
function carryOut({ book, models }: Ledger, { hash }: Sdk, sent: Sent, fee: bigint): Moves | string {
  const sender = starknetAddress(sent.sender_address)
  const isToken = (address: string) => tokenAt(address) !== undefined
  const selectorOf = (name: string) => BigInt(hash.getSelectorFromName(name))
  const transfers = runCalls({ isToken, models, selectorOf }, sender, sent.calldata)
  if (typeof transfers === 'string') return `Execution failed. Failure reason: ${transfers}`
  // Sums what leaves the sender in one token, with the fee on top for STRK: sending 1 STRK at a
  // fee of 0.0042 needs 1.0042. The sum is held against the balance before the transaction, so
  // money that comes in through the same calls does not count.
  const spent = (token: string) =>
    transfers
      .filter((one) => one.from === sender && one.token === token)
      .reduce((sum, { amount }) => sum + amount, token === STRK ? fee : 0n)
  if (transfers.some(({ token }) => spent(token) > book.balance(sender, assetOf(token))))
    return 'Execution failed. Failure reason: u256_sub Overflow'
  return transfers.map(({ token, ...move }) => (token === STRK ? move : { ...move, asset: token }))
}

/**
 * These fields go into the hash that the wallet signed. If one differs from what the wallet used,
 * the hash changes and refuseForged turns the transaction away.
 */
const common = ({ constants }: Sdk, sent: Sent) => ({
  version: '0x3' as const,
  chainId: constants.StarknetChainId.SN_MAIN,
  nonce: sent.nonce,
  nonceDataAvailabilityMode: 0,
  feeDataAvailabilityMode: 0,
  resourceBounds: sent.resource_bounds as never,
  tip: 0,
  paymasterData: [],
})

function refuseForged({ ec }: Sdk, id: string, signature: readonly string[], publicKey: string): void {
  // The last two felts are r and s; with fewer than two, s stays undefined and the signature is
  // refused.
  const [r, s] = signature.slice(-2).map(BigInt)
  // A hex number may have lost leading zeros, while a compressed key needs its 64 digits after the
  // 02 or 03.
  const key = publicKey.replace('0x', '').padStart(64, '0')
  const made = r !== undefined && s !== undefined && new ec.starkCurve.Signature(r, s)
  // Only one half of the point is known: either of its two keys may have signed.
  const fits = made && ['02', '03'].some((sign) => ec.starkCurve.verify(made, id, sign + key))
  if (!fits) throw new Refusal(55, 'Account validation failed', 'Invalid signature')
}

/** The bounds must cover what will be used, and the balance must cover the bounds. */
function refuseUnpaid(book: Book, payer: string, { resource_bounds: bounds }: Sent): void {
  let most = 0n
  for (const [name, { amount, price }] of Object.entries(GAS)) {
    // A resource without bounds counts as 0 and is refused, even l1_gas, whose amount is 0 but
    // whose price is not.
    const { max_amount = '0', max_price_per_unit = '0' } = bounds[name] ?? {}
    if (BigInt(max_amount) < amount || BigInt(max_price_per_unit) < price)
      throw new Refusal(
        53,
        'The transaction’s resources don’t cover validation or the minimal transaction fee',
      )
    // The bounds count in full, not the real fee: bounds of 256 × 2^46 for both l1 resources and
    // 2^20 × 2^32 for l2_gas ask for about 0.0405 STRK, though 0.0042 is charged.
    most += BigInt(max_amount) * BigInt(max_price_per_unit)
  }
  if (book.balance(payer) < most)
    throw new Refusal(54, 'Account balance is smaller than the transaction’s max_fee')
}

/** The mempool holds one transaction for each account and nonce. The nonce moves on in the block. */
function take(
  { book, accounts, taken }: Ledger,
  from: string,
  account: Account,
  id: string,
  run: () => Moves | string,
): void {
  const place = `${from} ${account.nonce}`
  // The hash goes first, so a repeat of a waiting transaction gets 59, and another one on the same
  // nonce gets 52.
  if (taken.has(id)) throw new Refusal(59, 'A transaction with the same hash already exists in the mempool')
  if (taken.has(place)) throw new Refusal(52, 'Invalid transaction nonce', 'Duplicate nonce')
  // Both are reserved before the block, while the account still shows the old nonce; otherwise a
  // second payment with that nonce would get through.
  taken.add(id).add(place)
  book.take(() => {
    // Set before run, so a revert uses up the nonce as well. For a deployment this is the line
    // that makes the account exist.
    accounts.set(from, { ...account, nonce: account.nonce + 1n })
    // Worked out here and not when sent, so that payments landed before this one have already
    // changed the balance.
    const made = run()
    const bare = { id, from, to: from, amount: 0n, fee: FEE }
    if (typeof made === 'string') return book.land({ ...bare, failed: made })
    const [first, ...more] = made
    book.land({ ...bare, ...first })
    // The first move carries the plain id and the fee; two more would land as id-0 and id-1
    // without one, so the fee is charged once.
    for (const [at, move] of more.entries()) book.land({ ...move, id: `${id}-${at}` })
  })
}

function deploy(ledger: Ledger, sdk: Sdk, sent: Sent): object {
  const { book, accounts } = ledger
  const { class_hash, contract_address_salt: salt, constructor_calldata: calldata } = sent
  const address = starknetAddress(sdk.hash.calculateContractAddressFromHash(salt, class_hash, calldata, 0))
  const id = sdk.hash.calculateDeployAccountTransactionHash({
    ...common(sdk, sent),
    contractAddress: address,
    classHash: class_hash,
    compiledConstructorCalldata: calldata,
    salt,
  } as never)
  if (accounts.has(address)) throw new Refusal(52, 'Invalid transaction nonce')
  // No key is on record yet, so the salt serves as the public key and is stored as such below.
  refuseForged(sdk, id, sent.signature, salt)
  // The new address pays for itself, so money has to be there before the deployment.
  refuseUnpaid(book, address, sent)
  const account = { publicKey: salt, classHash: class_hash, nonce: 0n }
  take(ledger, address, account, id, () => [])
  return { transaction_hash: id, contract_address: address }
}

function invoke(ledger: Ledger, sdk: Sdk, sent: Sent): object {
  const { book, accounts } = ledger
  const from = starknetAddress(sent.sender_address)
  const account = accounts.get(from)
  if (!account) throw new Refusal(20, 'Contract not found')
  const id = sdk.hash.calculateInvokeTransactionHash({
    ...common(sdk, sent),
    senderAddress: sent.sender_address,
    compiledCalldata: sent.calldata,
    accountDeploymentData: [],
  } as never)
  // The signature comes before the nonce, so a forged transaction gets 55 whatever nonce it names.
  refuseForged(sdk, id, sent.signature, account.publicKey)
  // A transaction that has landed fails here when sent again, since its nonce is behind.
  if (BigInt(sent.nonce) !== account.nonce)
    throw new Refusal(
      52,
      'Invalid transaction nonce',
      `Account nonce: ${felt(account.nonce)}; got: ${sent.nonce}`,
    )
  refuseUnpaid(book, from, sent)
  take(ledger, from, account, id, () => carryOut(ledger, sdk, sent, FEE))
  return { transaction_hash: id }
}
