import { randomBytes } from 'node:crypto'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls, Refusal } from '#world/jsonRpc.ts'
import { bookChain, createBook, type Book, type Payment } from './book.ts'

const CHAIN_ID = '0x534e5f4d41494e'
const STRK = '0x04718f5a0fc34cc1af16a1cdee98ffb20c31f5cd61d6ab07201858f4287c938d'
const FEE = 4_200_000_000_000_000n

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
  USDT: {
    asset: '0x068f5c6a61780768455de69077e07e89787839bf8166decfbf92b645209c0fb8',
    decimals: 6,
    name: 'Tether USD',
  },
}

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
}
type Sdk = typeof import('starknet')

export const starknetAddress = (value: string | bigint) => `0x${BigInt(value).toString(16).padStart(64, '0')}`
const felt = (value: bigint) => `0x${value.toString(16)}`
const LOW = (1n << 128n) - 1n

/** A Starknet node whose accounts are contracts that move the tokens known here. */
export function starknetChain(clock: Clock): Chain {
  const ledger: Ledger = { book: createBook(clock, 2_000, 4_100_000), accounts: new Map() }
  const chain = bookChain(ledger.book, {
    title: 'Starknet',
    symbol: 'STRK',
    decimals: 18,
    tokens: STARKNET_TOKENS,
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
  return { ...chain, fund: async (to, ...rest) => chain.fund(starknetAddress(to), ...rest) }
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
      const isToken = Object.values(STARKNET_TOKENS).some(({ asset }) => BigInt(asset) === BigInt(address))
      return isToken
        ? '0x4ad3c1dc8413453db314497945b6903e1c766495a1e60492d44da9c2a986e4b'
        : contract(address).classHash
    },
    starknet_getNonce: (_block: string, address: string) => felt(contract(address).nonce),
    starknet_call: (call: { contract_address: string; entry_point_selector: string; calldata: string[] }) =>
      view(book, sdk, call),
    starknet_estimateFee: ({ request }: { request: Sent[] }) =>
      request.map((sent, place) => {
        const failed = sent.type === 'INVOKE' ? why(book, carryOut(sdk, '', sent)) : undefined
        if (failed)
          throw new Refusal(41, 'Transaction execution error', {
            transaction_index: place,
            execution_error: failed,
          })
        return {
          l1_gas_consumed: '0x0',
          l1_gas_price: '0x2d79883d2000',
          l1_data_gas_consumed: '0x80',
          l1_data_gas_price: '0x5af3107a4000',
          l2_gas_consumed: '0xf4240',
          l2_gas_price: '0x77359400',
          overall_fee: felt(FEE),
          unit: 'FRI',
        }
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
  { hash, shortString }: Sdk,
  call: { contract_address: string; entry_point_selector: string; calldata: string[] },
): string[] {
  const [symbol, token] = tokenAt(call.contract_address) ?? []
  if (!token || !symbol) throw new Refusal(20, 'Contract not found')
  const is = (name: string) => BigInt(hash.getSelectorFromName(name)) === BigInt(call.entry_point_selector)
  if (is('balance_of') || is('balanceOf')) {
    const balance = book.balance(starknetAddress(call.calldata[0] ?? '0x0'), assetOf(token.asset))
    return [felt(balance & LOW), felt(balance >> 128n)]
  }
  if (is('symbol')) return [shortString.encodeShortString(symbol)]
  if (is('name')) return [shortString.encodeShortString(token.name)]
  if (is('decimals')) return [felt(BigInt(token.decimals))]
  throw new Refusal(21, 'Requested entrypoint does not exist in the contract')
}

const tokenAt = (address: string) =>
  Object.entries(STARKNET_TOKENS).find(([, { asset }]) => BigInt(asset) === BigInt(address))
/** The token that pays the fees is kept as the coin. */
const assetOf = (asset: string) => (asset === STRK ? undefined : asset)

/** The one token transfer among the calls of an account: their number, then receiver, selector, length and data of each. */
function carryOut({ hash }: Sdk, id: string, { sender_address, calldata }: Sent): Payment {
  const [count, to = '0x0', selector = '0x0', , receiver = '0x0', low = '0x0', high = '0x0'] = calldata
  const token = tokenAt(to)?.[1]
  if (
    BigInt(count ?? 0) !== 1n ||
    !token ||
    BigInt(selector) !== BigInt(hash.getSelectorFromName('transfer'))
  )
    throw new Refusal(40, 'Contract error', 'The local Starknet knows only single transfers of its tokens.')
  const asset = assetOf(token.asset)
  return {
    id,
    from: starknetAddress(sender_address),
    to: starknetAddress(receiver),
    amount: BigInt(low) + (BigInt(high) << 128n),
    fee: FEE,
    ...(asset ? { asset } : {}),
  }
}

function why(book: Book, { from, amount, asset, fee = 0n }: Payment): string | undefined {
  const cost = amount + (asset ? 0n : fee)
  return cost > book.balance(from, asset) ? 'Execution failed. Failure reason: u256_sub Overflow' : undefined
}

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
  const [r, s] = signature.slice(-2).map(BigInt)
  const key = publicKey.replace('0x', '').padStart(64, '0')
  const made = r !== undefined && s !== undefined && new ec.starkCurve.Signature(r, s)
  // Only one half of the point is known: either of its two keys may have signed.
  const fits = made && ['02', '03'].some((sign) => ec.starkCurve.verify(made, id, sign + key))
  if (!fits) throw new Refusal(55, 'Account validation failed', 'Invalid signature')
}

function deploy({ book, accounts }: Ledger, sdk: Sdk, sent: Sent): object {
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
  refuseForged(sdk, id, sent.signature, salt)
  if (book.balance(address) < FEE)
    throw new Refusal(54, 'Account balance is smaller than the transaction’s max_fee')
  accounts.set(address, { publicKey: salt, classHash: class_hash, nonce: 1n })
  book.take(() => book.land({ id, from: address, to: address, amount: 0n, fee: FEE }))
  return { transaction_hash: id, contract_address: address }
}

function invoke({ book, accounts }: Ledger, sdk: Sdk, sent: Sent): object {
  const from = starknetAddress(sent.sender_address)
  const account = accounts.get(from)
  if (!account) throw new Refusal(20, 'Contract not found')
  const id = sdk.hash.calculateInvokeTransactionHash({
    ...common(sdk, sent),
    senderAddress: sent.sender_address,
    compiledCalldata: sent.calldata,
    accountDeploymentData: [],
  } as never)
  refuseForged(sdk, id, sent.signature, account.publicKey)
  if (BigInt(sent.nonce) !== account.nonce)
    throw new Refusal(
      52,
      'Invalid transaction nonce',
      `Account nonce: ${felt(account.nonce)}; got: ${sent.nonce}`,
    )
  if (book.balance(from) < FEE)
    throw new Refusal(54, 'Account balance is smaller than the transaction’s max_fee')
  const payment = carryOut(sdk, id, sent)
  accounts.set(from, { ...account, nonce: account.nonce + 1n })
  book.take(() => {
    const failed = why(book, payment)
    book.land(failed === undefined ? payment : { ...payment, failed })
  })
  return { transaction_hash: id }
}
