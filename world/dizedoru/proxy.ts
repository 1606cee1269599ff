/*
 * Answers the JSON-RPC calls of a virtual chain whose balances live in the ledger. Each known call
 * first lets the ledger follow new deposits, then runs its entry in the methods table. A signed
 * transaction goes through send, where effectOf checks it and hands back a function that carries
 * it out. Depending on the target it becomes a private transfer, a payout announced earlier as an
 * intent, or a swap made with the pool contract's money. Estimating gas uses the same checks
 * without carrying anything out.
 */
import { randomBytes } from 'node:crypto'

import { secp256k1 } from '@noble/curves/secp256k1.js'
import {
  type Address,
  type Hex,
  type TransactionSerialized,
  decodeFunctionData,
  encodeFunctionData,
  erc20Abi,
  getAddress,
  hashTypedData,
  hexToBytes,
  keccak256,
  parseAbi,
  parseTransaction,
  recoverTransactionAddress,
  toHex,
  zeroAddress,
} from 'viem'
import { publicKeyToAddress } from 'viem/utils'

import { tokenAddress, TOKENS } from '#world/evm/tokens.ts'
import { type Call, Refusal } from '#world/jsonRpc.ts'
import type { Market } from '#world/market/table.ts'
import type { Network } from '#world/networks.ts'

import { type Ledger, POOL } from './ledger.ts'

export interface PoolPlace {
  network: Network
  virtualChainId: number
  router: Address
  wrapped: string
  tokens: readonly string[]
}

interface Intent {
  from: string
  to: Address
  token: Address
  amount: bigint
}

const ROUTER_ABI = parseAbi([
  'function swapExactETHForTokens(uint256 amountOutMin, address[] path, address to, uint256 deadline) payable returns (uint256[])',
  'function swapExactTokensForETH(uint256 amountIn, uint256 amountOutMin, address[] path, address to, uint256 deadline) returns (uint256[])',
  'function swapExactTokensForTokens(uint256 amountIn, uint256 amountOutMin, address[] path, address to, uint256 deadline) returns (uint256[])',
])
const WITHDRAWAL_BPS = 25n
/**
 * Integer division rounds the fee down: 1_000_000 costs 2_500, and 399 costs nothing.
 */
const feeOf = (amount: bigint) => (amount * WITHDRAWAL_BPS) / 10_000n

/** The JSON-RPC proxy of one network: its own chain of private balances, and what turns them into public money again. */
export function createProxy(
  { network, virtualChainId, router, wrapped, tokens }: PoolPlace,
  ledger: Ledger,
  market: Market,
) {
  const keys = new Map<string, object>()
  // The next nonce expected from an account, 0 for one that has sent nothing.
  const nonces = new Map<string, number>()
  // Hashes of accepted transactions. Their number also serves as the block number.
  const taken = new Set<Hex>()
  // Withdrawals announced and still open, by id. Paying out or cancelling removes them.
  const intents = new Map<string, Intent>()
  const cancelled: string[] = []

  const assertHas = (account: string, token: string, amount: bigint) => {
    if (ledger.balanceOf(account, token) < amount) throw new Refusal(-32000, 'insufficient private balance')
  }

  /** What a transaction of the virtual chain does, as the pool's own money moves. */
  const effectOf = async (
    from: string,
    to: Address,
    value: bigint,
    data: Hex,
  ): Promise<() => Promise<unknown>> => {
    // Both sides are compared as text, so router must be in checksummed form, as getAddress gives
    // it for the target.
    if (to === router) return swapOf(from, value, data)
    // Empty data means a plain coin transfer to the target itself. Otherwise the target is the
    // token, and recipient and amount come out of the call data.
    const isCoin = data === '0x'
    const { args } = isCoin ? { args: [to, value] as const } : decodeFunctionData({ abi: erc20Abi, data })
    const [recipient, amount] = args as readonly [Address, bigint]
    const token = isCoin ? zeroAddress : to
    assertHas(from, token, amount)
    // An intent must agree in sender, recipient, token and exact amount. Of two equal ones, a
    // transaction uses up the first.
    const fits = ([, one]: [string, Intent]) =>
      one.from === from && one.to === recipient && one.token === token && one.amount === amount
    const intent = [...intents].find(fits)
    const isMember = await (await ledger.pool()).read<boolean>('hasReceivingKey', [recipient])
    // Without an announced withdrawal the money stays private, which takes a recipient with a
    // receiving key in the contract.
    if (!intent && !isMember) throw new Refusal(-32000, 'recipient has no receiving key')
    // Nothing has changed up to here, which lets eth_estimateGas call effectOf and drop the
    // function it returns.
    return async () => {
      ledger.move(from, token, -amount)
      // A private transfer shifts numbers in the ledger, with no fee and no call to the contract.
      // An intent goes first even when the recipient is a member.
      if (!intent) return ledger.move(recipient, token, amount)
      intents.delete(intent[0])
      // The sender gives up the whole amount and the recipient gets it less the fee: of 1_000_000,
      // 997_500 is paid out and 2_500 stays in the contract.
      return payOut(token, recipient, amount - feeOf(amount))
    }
  }
  const payOut = async (token: Address, to: Address, amount: bigint) => {
    const { write } = await ledger.pool()
    const data = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [to, amount] })
    // The coin goes along as the value of the call. A token needs a call to its contract with
    // value 0 and an encoded transfer.
    return token === zeroAddress ? write('run', [to, amount, '0x']) : write('run', [token, 0n, data])
  }
  /** Trades the pool's own money on the public market. */
  const swapOf = (from: string, value: bigint, data: Hex) => {
    const { functionName, args } = decodeFunctionData({ abi: ROUTER_ABI, data })
    const isFromCoin = functionName === 'swapExactETHForTokens'
    const path = args.find(Array.isArray) as readonly Address[]
    // A swap for the coin has the wrapped token at the end of its path but pays out the coin
    // itself, so the ledger must credit zeroAddress.
    const coin = (address: Address) => (address === getAddress(wrapped) ? zeroAddress : address)
    const last = path.at(-1) as Address
    const paid = isFromCoin ? zeroAddress : (path[0] as Address)
    const got = functionName === 'swapExactTokensForETH' ? coin(last) : last
    // When the coin is sold, its amount is the transaction's value, as the first argument is then
    // the minimum to get. In the other two functions the first argument is the amount sold.
    const amount = isFromCoin ? value : (args[0] as bigint)
    assertHas(from, paid, amount)
    // The pool contract trades in place of the account, so it must also receive the proceeds.
    // Otherwise they would leave the pool and the credit below would find nothing.
    const own = args.map((arg) => (arg === getAddress(from) ? POOL : arg))
    return async () => {
      const { write } = await ledger.pool()
      const approve = encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [router, amount] })
      // The router fetches tokens from the pool, so the allowance has to be there before the swap.
      // The coin needs none.
      if (!isFromCoin) await write('run', [paid, 0n, approve])
      // What the swap brings is measured as the change in reserves: 500 before and 620 after
      // credits 120.
      const before = await ledger.reserves(got)
      const swap = encodeFunctionData({ abi: ROUTER_ABI, functionName, args: own } as never)
      await write('run', [router, value, swap])
      // The ledger changes after the swap, so a write that throws leaves the private balances as
      // they were.
      ledger.move(from, paid, -amount)
      ledger.move(from, got, (await ledger.reserves(got)) - before)
    }
  }

  const send = async (signed: Hex) => {
    const hash = keccak256(signed)
    // Asked before the nonce, so sending the same transaction again says “already known” instead
    // of “nonce too low”.
    if (taken.has(hash)) throw new Refusal(-32000, 'already known')
    const { chainId, nonce = 0, to, value = 0n, data = '0x' } = parseTransaction(signed)
    const from = (
      await recoverTransactionAddress({ serializedTransaction: signed as TransactionSerialized })
    ).toLowerCase()
    // A transaction without a target, which would create a contract, is refused here as well.
    if (chainId !== virtualChainId || !to) throw new Refusal(-32000, 'wrong chain')
    const next = nonces.get(from) ?? 0
    if (nonce !== next) throw new Refusal(-32000, nonce < next ? 'nonce too low' : 'nonce too high')
    const happen = await effectOf(from, getAddress(to), value, data)
    // Hash and nonce count as used once the checks have passed but before the effect runs. A
    // refused transaction can be sent again with its nonce, while one whose effect fails has used
    // it up.
    taken.add(hash)
    nonces.set(from, next + 1)
    await happen()
    return hash
  }

  const methods: Readonly<Record<string, (...params: never[]) => unknown>> = {
    dizedoru_getTokens: () => ({
      tokens: [
        listed(network.symbol, network.name, zeroAddress, 18, market),
        ...tokens.map((symbol) => {
          const { name, decimals } = TOKENS[network.id]?.find((one) => one.symbol === symbol) ?? {
            name: '',
            decimals: 0,
          }
          return listed(symbol, name, tokenAddress(network.id, symbol), decimals, market)
        }),
      ],
    }),
    dizedoru_hasAccess: (account: string) => keys.has(account.toLowerCase()),
    dizedoru_generateKeys: (request: KeyRequest) => {
      // keysFrom throws on a bad signature, so nothing is stored then.
      keys.set(request.address.toLowerCase(), keysFrom(request, network.chainId))
      return { ok: true }
    },
    // An account without keys gets an empty list.
    dizedoru_getReceivingKey: (account: string) => ({
      keys: [keys.get(account.toLowerCase())].filter(Boolean),
    }),
    dizedoru_getEthBalance: (account: string) => toHex(ledger.balanceOf(account, zeroAddress)),
    dizedoru_prepareWithdrawal: ({
      from,
      to,
      token,
      amount,
    }: Record<'from' | 'to' | 'token' | 'amount', string>) => {
      // Nothing is set aside for the intent. The balance is checked again when the transaction
      // comes.
      assertHas(from, token, BigInt(amount))
      const id = randomBytes(8).toString('hex')
      // Lowercase sender and checksummed addresses are the forms effectOf compares; another
      // spelling would never match.
      const intent = {
        from: from.toLowerCase(),
        to: getAddress(to),
        token: getAddress(token),
        amount: BigInt(amount),
      }
      intents.set(id, intent)
      const protocolFee = feeOf(intent.amount)
      return {
        intentId: id,
        quote: { recipientAmount: String(intent.amount - protocolFee), protocolFee: String(protocolFee) },
        warnings: ledger.isDepositor(to) ? ['recipient_is_depositor'] : [],
      }
    },
    dizedoru_cancelWithdrawal: ({ id }: { id: string }) => {
      // Ids that were not open are left out of cancelled, though the answer is ok either way.
      if (intents.delete(id)) cancelled.push(id)
      return { ok: true }
    },
    eth_call: ({ to, data }: { to: Address; data: Hex }) => {
      const { functionName, args } = decodeFunctionData({ abi: erc20Abi, data })
      if (functionName !== 'balanceOf') throw new Refusal(-32601, 'method not found')
      // Padded to 32 bytes, the form in which a contract returns a uint256.
      return toHex(ledger.balanceOf(args[0], to), { size: 32 })
    },
    eth_getTransactionCount: (account: string) => toHex(nonces.get(account.toLowerCase()) ?? 0),
    eth_estimateGas: async ({
      from,
      to,
      value = '0x0',
      data = '0x',
    }: Record<'from' | 'to', Hex> & Partial<Record<'value' | 'data', Hex>>) => {
      // Refuses what sending would refuse at this moment. The estimate itself is a fixed figure.
      await effectOf(from.toLowerCase(), getAddress(to), BigInt(value), data)
      return toHex(120_000)
    },
    eth_maxPriorityFeePerGas: () => '0x0',
    eth_getBlockByNumber: () => ({ number: toHex(taken.size), baseFeePerGas: '0x7' }),
    eth_sendRawTransaction: send,
  }
  return {
    intents,
    cancelled,
    answer: async ({ method, params }: Call) => {
      const run = methods[method]
      if (!run) throw new Refusal(-32601, `the method ${method} does not exist`)
      await ledger.follow()
      return run(...(params as never[]))
    },
  }
}

const listed = (ticker: string, name: string, address: Address, decimals: number, market: Market) => ({
  ticker,
  name,
  logoUrl: null,
  prices: { usd: { price: market.usd(ticker) ?? null } },
  dizedoru: { address, decimals, isNative: address === zeroAddress },
})

interface KeyRequest {
  address: Address
  hashedMessage: Hex
  pubKeyX: Hex
  pubKeyY: Hex
  signature: Hex
}

/** Derives an account's keys, once it has proven to be the one that asks for them. */
function keysFrom(
  { address, hashedMessage, pubKeyX, pubKeyY, signature }: KeyRequest,
  chainId: number,
): object {
  // The hash is built anew from the address and chain, so the caller's hashedMessage is merely
  // compared with it.
  const expected = hashTypedData({
    domain: { name: 'Dizedoru', version: '1', chainId: BigInt(chainId) },
    types: {
      KeyDerivation: [
        { name: 'purpose', type: 'string' },
        { name: 'account', type: 'address' },
        { name: 'keyVersion', type: 'uint32' },
      ],
    },
    primaryType: 'KeyDerivation',
    message: {
      purpose: 'Derive view-only keys for your Dizedoru account',
      account: address.toLowerCase() as Address,
      keyVersion: 1,
    },
  })
  // An uncompressed public key is the byte 04 followed by both coordinates.
  const publicKey = `0x04${pubKeyX.slice(2)}${pubKeyY.slice(2)}` as const
  // The message is already a hash, so the library must not hash it again.
  const isSigned = secp256k1.verify(hexToBytes(signature), hexToBytes(expected), hexToBytes(publicKey), {
    prehash: false,
  })
  // Three things must hold: the caller's hash is the expected one, the signature belongs to the
  // key, and the key belongs to the address. The last compares text, so the address must be
  // checksummed.
  if (hashedMessage !== expected || !isSigned || publicKeyToAddress(publicKey) !== address)
    throw new Refusal(-32602, 'invalid signature')
  // Depends on signature and label alone, so the same signature gives the same keys every time.
  const seed = (label: string) => keccak256(toHex(signature + label))
  return {
    public_key: { x: [...hexToBytes(seed('x'))], y: [...hexToBytes(seed('y'))] },
    key_data: [...hexToBytes(seed('data'))].slice(0, 29),
    pnk: seed('pnk'),
    encryption_key: [BigInt(seed('ex')).toString(), seed('ey')],
  }
}
