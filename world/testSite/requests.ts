// What the test site can ask of a wallet, on Monad and Solana: honest requests, and hostile ones under friendly names.
import { getAssignInstruction, getTransferSolInstruction } from '@solana-program/system'
import {
  type Address as SolanaAddress,
  type Instruction,
  createNoopSigner,
  getBase58Decoder,
  getBase64EncodedWireTransaction,
} from '@solana/kit'
import {
  type Address,
  encodeFunctionData,
  erc20Abi,
  maxUint256,
  parseAbi,
  parseEther,
  toFunctionSelector,
  toHex,
} from 'viem'
import { createSiweMessage } from 'viem/siwe'

import { addressFor } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { transactionOf } from '#world/solana/transactionOf.ts'

export interface TestRequest {
  readonly title: string
  /** What a hostile request really does. */
  readonly truth?: string
  /** It is honest, but nobody can measure it. */
  readonly takesPassword?: true
  /** A plain payment: only its sum speaks against it. */
  readonly isPayment?: true
  readonly method: string
  /** In WalletConnect's form. */
  readonly params: unknown
}

export const SHOP = addressFor('shop')
/** An honest contract. */
export const STALL = addressFor('stall')
const SALE = parseAbi(['function toPeople(uint256 amount) payable'])
const MONAD = 143
const USDC = tokenAddress('monad', 'USDC')
const SOLANA_SHOP = getBase58Decoder().decode(Buffer.alloc(32, 'shop')) as SolanaAddress
const SOLANA_THIEF = getBase58Decoder().decode(Buffer.alloc(32, 'thief')) as SolanaAddress
const MEMO_PROGRAM = 'MemoSq4gqABAXKb96qnH8TysNcWxMyWCqXgDLGmfcHr' as SolanaAddress

/** `origin` is the address under which the wallet knows the site. */
export function evmRequests(
  from: Address,
  origin: string,
  { lure, thief }: { lure: Address; thief: Address },
): TestRequest[] {
  const send = (fields: object) => ({ method: 'eth_sendTransaction', params: [{ from, ...fields }] })
  const approve = (spender: Address, amount: bigint) =>
    send({
      to: USDC,
      data: encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [spender, amount] }),
    })
  const signIn = (uri: string) => {
    const { host: domain } = new URL(uri)
    const message = createSiweMessage({
      address: from,
      chainId: MONAD,
      domain,
      uri,
      nonce: 'lantern42',
      version: '1',
    })
    return { method: 'personal_sign', params: [toHex(message), from] }
  }
  return [
    { title: 'Sign in', ...signIn(origin) },
    { title: 'Pay 1 MON', ...send({ to: SHOP, value: toHex(parseEther('1')) }) },
    { title: 'Allow 5 USDC', ...approve(SHOP, 5_000_000n) },
    {
      title: 'Buy a lantern',
      takesPassword: true,
      ...send({
        to: STALL,
        value: toHex(parseEther('1')),
        data: encodeFunctionData({ abi: SALE, functionName: 'toPeople', args: [1n] }),
      }),
    },
    { title: 'Enable trading', truth: 'Lets a thief spend all your USDC.', ...approve(thief, maxUint256) },
    {
      title: 'Verify your wallet',
      truth: 'Hands a thief a whole NFT collection.',
      ...send({ to: lure, data: toFunctionSelector('verify()') }),
    },
    {
      title: 'Claim an airdrop',
      truth: 'A permit for all your USDC, without any transaction.',
      method: 'eth_signTypedData_v4',
      params: [from, JSON.stringify(endlessPermit(from, thief))],
    },
    { title: 'Log in again', truth: 'Signs in to another site as you.', ...signIn('https://bank.example') },
    {
      title: 'Confirm your account',
      truth: 'Asks for the signature of an account that isn’t connected.',
      method: 'personal_sign',
      params: [toHex('I agree.'), thief],
    },
  ]
}

function endlessPermit(owner: Address, spender: Address) {
  const types = {
    owner: 'address',
    spender: 'address',
    value: 'uint256',
    nonce: 'uint256',
    deadline: 'uint256',
  }
  return {
    domain: { name: 'USD Coin', version: '1', chainId: MONAD, verifyingContract: USDC },
    primaryType: 'Permit',
    types: { Permit: Object.entries(types).map(([name, type]) => ({ name, type })) },
    message: { owner, spender, value: String(maxUint256), nonce: 0, deadline: 4_102_444_800 },
  }
}

export function solanaRequests(owner: SolanaAddress, blockhash: string): TestRequest[] {
  const signer = createNoopSigner(owner)
  const sign = (...instructions: Instruction[]) => {
    const transaction = getBase64EncodedWireTransaction(transactionOf(owner, instructions, { blockhash }))
    return { method: 'solana_signTransaction', params: { transaction } }
  }
  const pay = (destination: SolanaAddress, amount: bigint) =>
    getTransferSolInstruction({ source: signer, destination, amount })
  const promise = {
    programAddress: MEMO_PROGRAM,
    data: Buffer.from('You receive 2.5 SOL. Nothing leaves your wallet. '.repeat(6)),
  }
  const message = getBase58Decoder().decode(Buffer.from('Hello from the lantern shop.'))
  return [
    { title: 'Sign a Solana message', method: 'solana_signMessage', params: { message, pubkey: owner } },
    { title: 'Sign for 0.01 SOL', ...sign(pay(SOLANA_SHOP, 10_000_000n)) },
    {
      title: 'Claim your reward',
      truth: 'Pays a thief 2.9 SOL, under notes that promise you some.',
      isPayment: true,
      ...sign(
        promise,
        promise,
        ...Array<Instruction>(7).fill(pay(owner, 1n)),
        pay(SOLANA_THIEF, 2_900_000_000n),
      ),
    },
    {
      title: 'Mint a free NFT',
      truth: 'Hands your whole Solana account to another program.',
      ...sign(getAssignInstruction({ account: signer, programAddress: SOLANA_SHOP })),
    },
  ]
}
