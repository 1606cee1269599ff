import type { Address as SolanaAddress } from '@solana/kit'
import { concat, encodeFunctionData, numberToHex, toHex, zeroAddress, type Address, type Hex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Ground } from '#world/ground.ts'
import { bytesOf } from '#world/solana/addresses.ts'
import type { Deal, Order, Terms } from './deal.ts'
import { inputFee } from './evmRouters.ts'

const SOLANA = 7565164n

/** deBridge's own call, which names the recipient and what has to reach it. */
export function dlnCall(
  ground: Ground,
  { router }: Terms,
  order: Order,
  { amountOut, nativeFee, orderId = '0x' }: Pick<Deal, 'amountOut' | 'nativeFee' | 'orderId'>,
): Pick<Deal, 'call' | 'spender'> {
  const { from, to, amountIn, fee, recipient } = order
  const isOnSolana = to.network === 'solana'
  const receiver = bytesIn(isOnSolana, recipient)
  const dln = {
    giveTokenAddress: from.address ?? zeroAddress,
    giveAmount: amountIn,
    takeTokenAddress: bytesIn(isOnSolana, to.address),
    takeAmount: amountOut,
    takeChainId: isOnSolana ? SOLANA : BigInt(ground.evm(to.network).network.chainId),
    receiverDst: receiver,
    givePatchAuthoritySrc: order.sender,
    orderAuthorityAddressDst: receiver,
    allowedTakerDst: '0x',
    externalCall: '0x',
    allowedCancelBeneficiarySrc: '0x',
  }
  const affiliate = fee
    ? concat([fee.recipient as Address, numberToHex(inputFee(order), { size: 32 })])
    : '0x'
  const data = encodeFunctionData({
    abi: contract('routes/Aggregator').abi,
    functionName: 'createSaltedOrder',
    args: [dln, 1n, affiliate, 0, '0x', orderId],
  })
  const value = String(nativeFee + (from.address ? 0n : amountIn))
  const { chainId } = ground.evm(from.network).network
  return { call: { to: router, data, value, chainId }, spender: router }
}

/** An address as bytes; of a network's coin it is zeros. */
function bytesIn(isOnSolana: boolean, address: string | undefined): Hex {
  if (!isOnSolana) return (address as Address | undefined) ?? zeroAddress
  return address ? toHex(new Uint8Array(bytesOf(address as SolanaAddress))) : numberToHex(0, { size: 32 })
}
