/*
 * Answers the HTTP requests of a gas sponsor. A paid path is looked up in a table and its job runs
 * through `answerPaid`, in the relayer's queue, so that transactions from the one account don't
 * overlap. Jobs send through `mined`, which waits for the receipt, adds the cost to the day's
 * spending and rejects on a revert. A failure in a job becomes a 422 with a one-line reason.
 */
import { BaseError, parseEther, type Address, type Hex, type SignedAuthorization } from 'viem'
import { entryPoint07Abi, entryPoint07Address, type PackedUserOperation } from 'viem/account-abstraction'

import { contract } from '#world/contracts/compile.ts'
import type { Service } from '#world/service.ts'

import { DELEGATOR, PAY_LINK_ESCROW } from './places.ts'
import { RELAYER, type Relayer } from './relayer.ts'

const DAILY_CAP = parseEther('500')
const ENTRY_POINT = { address: entryPoint07Address, abi: entryPoint07Abi } as const

/** `/monad-sponsor`: sets delegations, bundles user operations and delivers claims, all at its own cost. */
export function relay(relayer: Relayer): Service {
  // `never` lets handlers with different request shapes share one table; the parsed body is cast
  // to fit.
  const paid: Record<string, (relayer: Relayer, request: never) => Promise<object>> = {
    '/delegate': delegate,
    '/sponsor': include,
    '/paylink': deliver,
  }
  return async ({ method, path, body }) => {
    if (path === '/health') return Response.json(await health(relayer))
    const job = method === 'POST' ? paid[path] : undefined
    // The body is parsed inside the job, so malformed JSON also ends as a 422. An unknown path or
    // another method gives undefined.
    return job && answerPaid(relayer, () => job(relayer, JSON.parse(body) as never))
  }
}

export async function health({ client, spentWei }: Relayer) {
  // Amounts go out as strings, because JSON has no form for a bigint.
  return {
    ok: true,
    spentTodayWei: String(spentWei()),
    dailyCapWei: String(DAILY_CAP),
    balanceWei: String(await client.getBalance(RELAYER)),
  }
}

/** Runs a job in the relayer's turn, and answers with its result or the reason why it failed. */
export async function answerPaid(relayer: Relayer, job: () => Promise<object>): Promise<Response> {
  try {
    return Response.json(await relayer.inTurn(job))
  } catch (error) {
    const reason = error instanceof BaseError ? error.shortMessage : (error as Error).message
    return Response.json({ error: reason.replaceAll('\n', ' ') }, { status: 422 })
  }
}

async function delegate(
  { client, mined }: Relayer,
  { address, authorization }: { address: Address; authorization: SignedAuthorization },
) {
  // Compared in lower case, since the same address may come with or without checksum capitals.
  if (authorization.address.toLowerCase() !== DELEGATOR.toLowerCase()) throw new Error('unknown delegate')
  await mined(client.sendTransaction({ to: address, authorizationList: [authorization], gas: 100_000n }))
  // The network skips an invalid authorisation without reverting.
  if (!(await client.getCode({ address }))) throw new Error('the authorisation was not accepted')
  return { delegated: true }
}

/** There is no paymaster: the entry point takes its gas from the sender, so the sponsor fills the sender's deposit first. */
async function include({ client, mined }: Relayer, { userOp }: { userOp: Record<string, string> }) {
  // JSON carries the numbers as strings. These two fields must be bigints, while the gas limits
  // and fees stay packed hex words.
  const operation = {
    ...userOp,
    nonce: BigInt(userOp['nonce'] ?? ''),
    preVerificationGas: BigInt(userOp['preVerificationGas'] ?? ''),
  } as PackedUserOperation
  const sender = [operation.sender] as const
  const deposit = await client.readContract({ ...ENTRY_POINT, functionName: 'balanceOf', args: sender })
  // The low half of `gasFees` is the highest price per gas. With 350,000 gas at 50 gwei the need
  // is 0.0175 MON; if 0.01 is already deposited, 0.0075 is added.
  const value = mostGas(operation) * lowHalf(operation.gasFees) - deposit
  if (value > 0n)
    await mined(client.writeContract({ ...ENTRY_POINT, functionName: 'depositTo', args: sender, value }))
  // Simulated after the deposit, which the entry point needs to accept the operation, and before
  // sending, so that a revert here costs no gas. The relayer is the beneficiary, so the fees
  // collected from the deposit come back to it.
  const { request } = await client.simulateContract({
    ...ENTRY_POINT,
    functionName: 'handleOps',
    args: [[operation], RELAYER.address],
  })
  // The extra 200,000 is for the entry point's own work around the operation.
  const txHash = await mined(client.writeContract({ ...request, gas: mostGas(operation) + 200_000n }))
  return { sponsored: true, txHash }
}

async function deliver(
  { client, mined }: Relayer,
  claim: { claimKey: Address; to: Address; signature: Hex },
) {
  // A claim that would revert fails here, before the relayer pays for a transaction.
  const { request } = await client.simulateContract({
    address: PAY_LINK_ESCROW,
    abi: contract('PayLinkEscrow').abi,
    functionName: 'claim',
    args: [claim.claimKey, claim.to, claim.signature],
  })
  return { status: 'success', txHash: await mined(client.writeContract(request)) }
}

const lowHalf = (word: Hex) => BigInt.asUintN(128, BigInt(word))

/**
 * `accountGasLimits` packs two limits of 128 bits, verification above and call below. The sum is
 * the most gas the operation can be charged for without a paymaster.
 */
function mostGas({ accountGasLimits, preVerificationGas }: PackedUserOperation): bigint {
  return (BigInt(accountGasLimits) >> 128n) + lowHalf(accountGasLimits) + preVerificationGas
}
