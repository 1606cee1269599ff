// A bridge's program on Solana: it takes the input, and the order's id stands among the instruction's accounts.

import {
  AccountRole,
  createNoopSigner,
  getAddressDecoder,
  getStructCodec,
  getU64Codec,
  type Address,
  type Instruction,
} from '@solana/kit'
import { getTransferSolInstruction, SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'
import { getSyncNativeInstruction } from '@solana-program/token'
import { hexToBytes, type Hex } from 'viem'

import { ProgramError, type Model } from '#world/solana/models.ts'
import { assetOf } from './assets.ts'
import type { Order } from './deal.ts'
import { SERVICE_FEE } from './providers.ts'
import { accountOf, mintOf, POOL, programOf, readonly, transfer, writable } from './solanaPool.ts'

const DEPOSIT = getStructCodec([
  ['amount', getU64Codec()],
  ['fee', getU64Codec()],
  ['nativeFee', getU64Codec()],
])
const AT = { user: 0, mint: 1, source: 2, feeAccount: 3 }

export const orderAccountOf = (orderId: Hex): Address => getAddressDecoder().decode(hexToBytes(orderId))

export const depositModel: Model = ({ data = new Uint8Array() }, runtime) => {
  const { amount, fee, nativeFee } = DEPOSIT.decode(data)
  const asset = assetOf('solana', runtime.account(AT.mint))
  if (!asset) throw new ProgramError('InvalidAccountData')
  const authority = runtime.signer(AT.user)
  const pay = (destination: Address, units: bigint, isSol = !asset.address) => {
    if (!isSol)
      return transfer(runtime, asset, units, { source: runtime.account(AT.source), destination, authority })
    runtime.call(
      getTransferSolInstruction({ source: createNoopSigner(authority), destination, amount: units }),
    )
  }
  pay(accountOf(POOL, asset), amount - fee)
  if (fee > 0n) pay(runtime.account(AT.feeAccount), fee)
  if (!asset.address) runtime.call(getSyncNativeInstruction({ account: runtime.account(AT.feeAccount) }))
  if (nativeFee > 0n) pay(POOL, nativeFee, true)
}

/** Without a token account of the fee wallet, the fee stays with the bridge. */
export function depositInstruction(
  program: string,
  order: Order,
  orderId: Hex,
  fee: bigint,
  nativeFee: bigint,
): Instruction {
  const { from, sender, amountIn: amount } = order
  const vault = accountOf(POOL, from)
  return {
    programAddress: program as Address,
    accounts: [
      { address: sender as Address, role: AccountRole.WRITABLE_SIGNER },
      readonly(mintOf(from)),
      ...[
        from.address ? accountOf(sender, from) : sender,
        SERVICE_FEE.accounts.get(from.symbol) ?? vault,
        vault,
        POOL,
      ].map(writable),
      ...[orderAccountOf(orderId), programOf(from), SYSTEM_PROGRAM_ADDRESS].map(readonly),
    ],
    data: DEPOSIT.encode({ amount, fee, nativeFee }),
  }
}
