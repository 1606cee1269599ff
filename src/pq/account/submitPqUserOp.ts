import { encodeFunctionData, keccak256 } from 'viem'

import { noticeLock } from '#app/session/noticeLock.ts'
import { activeChain } from '#chains/activeChain.ts'
import { readOperationNonce } from '#chains/evm/entryPoint.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { fillGapsBelow } from '#chains/evm/nextNonce.ts'
import { forgetRejectedCalls, rejectedCalls } from '#chains/evm/rejectedCalls.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { txStatus } from '#chains/evm/txStatus.ts'
import { keepPayment, type PaidOut } from '#chains/payments.ts'
import {
  ENTRY_POINT_ABI,
  ENTRY_POINT_V07,
  type PackedUserOp,
  packUint128Pair,
  userOpHashV07,
} from '#core/chains/evm/userOperation.ts'
import { pqAccountInitCode } from '#core/pq/pqAccount.ts'
import { PQ_NETWORKS, PQ_OP_MAX_TTL_S, type PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type OnProgress, type Outcome, type Settled, report, unsent, withFate } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { PQ_CHAIN_GAS, PQ_VERIFICATION_GAS, pqOperationGas } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import { closePqOperations } from './closePqOperations.ts'
import { findVoidPlace } from './findVoidPlace.ts'
import { examinePqOperation, openPqAccount, type PqDraft, type PqDraftOf } from './examinePqOperation.ts'
import type { PqAccountState, PqOwner } from './loadPqAccount.ts'
import { type Landed, type PqFate, landedInReceipt, lookAtPqOperation } from './lookAtPqOperation.ts'
import { type PqPendingRecord, pqOperations } from './pqOperations.ts'

export interface PqRequest extends PqOwner {
  readonly net?: PqNetwork | undefined
  /** What the person confirmed: it is run once, however often it is sent. */
  readonly intent?: object | undefined
  /** The highest fee that the review named, in the network's own coin. Nothing is signed that could take more. */
  readonly mostFee?: bigint | undefined
  /** How long the transaction is waited for before the operation counts as unsure; two minutes by default. */
  readonly timeoutMs?: number
  readonly onProgress?: OnProgress | undefined
  /** What leaves the account with it, for the list of payments. */
  readonly paid?: PaidOut | undefined
}

export interface PqLanded {
  /** What the entry point took from the account for it. */
  readonly costWei?: bigint
}

export type PqOutcome = Outcome<PqLanded, Hex>
type PqSettled = Settled<PqLanded, Hex>

/** Counted from the latest block, by the chain's clock. */
const PQ_USEROP_TTL_S = 600

/** One of the account's keys signs, the main account submits. Only the entry point's record says how it ended. Never throws. */
export function submitPqUserOp(request: PqRequest, draftOf: PqDraftOf): Promise<PqOutcome> {
  const { account, intent, net = 'monad', paid } = request
  const send = (onProgress: OnProgress | undefined) =>
    withLock(`zelvar-pq:${net}:${account.id}`, () => run({ ...request, net, onProgress }, draftOf))
  // The main account submits it, so home names it among that account's payments.
  const payer = { network: net, accountId: account.id, payer: account.evmAddress, isFromVault: true }
  return payOnce(intent, () =>
    paid ? keepPayment({ ...paid, ...payer }, request.onProgress, send) : send(request.onProgress),
  )
}

type Running = PqRequest & { readonly net: PqNetwork }

async function run(request: Running, draftOf: PqDraftOf): Promise<PqOutcome> {
  const { account, keyring, net, timeoutMs, onProgress } = request
  const chain = activeChain(net)
  let signed: Awaited<ReturnType<typeof sign>>
  try {
    report(onProgress, { step: 'preparing' })
    const state = await openPqAccount(request, net)
    await settleEarlier(state, account.evmAddress as Hex)
    signed = await sign(request, state, await draftOf(state))
  } catch (error) {
    return unsent(error)
  }
  const { operation, call, maxGas } = signed
  // After `settleEarlier`, no operation that still waits can run any more.
  const place = await findVoidPlace(chain, account.evmAddress as Hex, call).catch(() => undefined)
  const { nonce, ...fees } = place ?? {}
  const submit = () =>
    sendCall({
      chain,
      account,
      keyring,
      call: { ...call, ...fees },
      ...(nonce !== undefined && { nonce }),
      // Some networks charge the whole limit, and what the entry point pays back is no more than this.
      gas: { marginPercent: Number(PQ_CHAIN_GAS[net].headroomPercent) - 100, max: maxGas },
      errorAbi: ENTRY_POINT_ABI,
      wouldRevert: () => t('notAccepted'),
      ...(timeoutMs !== undefined && { timeoutMs }),
      onProgress: ({ step, hash, waitUntil }) => {
        if (step === 'broadcasting' && hash)
          waitUntil?.(pqOperations(operation.sender).sentIn(operation.userOpHash, hash as Hex))
        // That the transaction lands doesn't mean that the operation has succeeded, so "landed" isn't passed on.
        if (step === 'broadcasting' || step === 'waiting')
          report(onProgress, {
            step,
            operation: operation.userOpHash,
            ...(hash && { hash }),
            ...(waitUntil && { waitUntil }),
          })
      },
    })
  const { ended: sent, wasLocked } = await noticeLock(submit)
  const outcome = await outcomeOf(operation, sent)
  // Nobody has seen it land, so the next operation tells of it.
  if (wasLocked && outcome.is === 'done')
    await pqOperations(operation.sender).add(operation).catch(console.error)
  if (outcome.is === 'done') report(onProgress, { landed: outcome.hash })
  return outcome
}

/** Throws only while no operation has left the device. */
async function sign(request: Running, state: PqAccountState, draft: PqDraft) {
  const { account, keyring, net, mostFee, onProgress } = request
  const { role, callData, callGas, recheck } = draft
  const payer = account.evmAddress as Hex
  const [{ block, maxFee, priorityFee }, keys] = await Promise.all([
    examinePqOperation(payer, state, draft, mostFee),
    keyring.pqAccountInfo(account.id, 0, net),
  ])
  const nonce = await readOperationNonce(activeChain(net), state.address, block.number)
  const op: PackedUserOp = {
    sender: state.address,
    nonce: String(nonce),
    initCode: state.deployed ? '0x' : pqAccountInitCode(keys.root, keys.hot0),
    callData,
    accountGasLimits: packUint128Pair(PQ_VERIFICATION_GAS, callGas),
    preVerificationGas: String(PQ_CHAIN_GAS[net].preVerification),
    gasFees: packUint128Pair(priorityFee, maxFee),
    paymasterAndData: '0x',
  }
  const device = Math.floor(Date.now() / 1000)
  // By whichever clock is ahead: the key ring refuses what is over by the device's.
  const validUntil = Math.max(Number(block.timestamp), device) + PQ_USEROP_TTL_S
  if (validUntil > device + PQ_OP_MAX_TTL_S) throw new UserError(t('slowClock'))
  report(onProgress, { step: 'signing', doing: t('signingLong') })
  const signature = await keyring.signPqUserOp(account.id, op, role, state.hotIndex, validUntil, net)
  const operation: PqPendingRecord = {
    net,
    sender: state.address,
    userOpHash: userOpHashV07(op, PQ_NETWORKS[net].chainId),
    nonce,
    callDigest: keccak256(callData),
    validUntil,
    sinceBlock: block.number,
  }
  report(onProgress, { step: 'signing', doing: t('checking') })
  await recheck?.().catch((cause: unknown) => {
    throw new UserError(t('notRechecked'), { cause })
  })
  // Before any node sees the signature.
  await pqOperations(state.address).add(operation)
  const packed = { ...op, nonce, preVerificationGas: PQ_CHAIN_GAS[net].preVerification, signature }
  const data = encodeFunctionData({
    abi: ENTRY_POINT_ABI,
    functionName: 'handleOps',
    args: [[packed], payer],
  })
  const offered = { type: 'eip1559', maxFeePerGas: maxFee, maxPriorityFeePerGas: priorityFee } as const
  return {
    operation,
    call: { to: ENTRY_POINT_V07, data, ...offered } as const,
    maxGas: pqOperationGas(callGas, net),
  }
}

/** If the operation before has ended unseen, the person learns that first. While it is open, the new one takes its nonce. */
async function settleEarlier({ net, address }: PqAccountState, payer: Hex): Promise<void> {
  const chain = activeChain(net)
  const open = await pqOperations(address).read()
  const [earlier] = open
  if (!earlier) return
  const fate = await lookAtPqOperation(earlier)
  if (fate.is === 'open') {
    if (!(await isWaiting(earlier))) return
    // It may wait behind a transaction that its node has lost.
    await fillGapsBelow(chain, payer, Infinity)
    throw new UserError(t('earlierWaits', { network: chain.name }), { code: 'earlier-open' })
  }
  if (fate.is === 'landed') {
    // Otherwise the next transaction's pipeline reports them as landed once more.
    const refused = await rejectedCalls(chain, payer, { to: ENTRY_POINT_V07 })
    const theirs = refused.filter(({ hash }) => open.some(({ txHash }) => txHash === hash))
    await forgetRejectedCalls(chain, payer, theirs)
  }
  await closePqOperations(open, fate)
  if (fate.is === 'used') throw new UserError(t('earlierUnknown'), { code: 'earlier-landed' })
  if (fate.is === 'landed')
    throw new UserError(t(fate.success ? 'earlierLanded' : 'earlierReverted'), { code: 'earlier-landed' })
}

/** Whether the network has its transaction, and no block took it yet. */
async function isWaiting({ net, txHash }: PqPendingRecord): Promise<boolean> {
  return txHash !== undefined && (await txStatus(activeChain(net), txHash)) === 'pending'
}

async function outcomeOf(operation: PqPendingRecord, sent: EvmOutcome): Promise<PqOutcome> {
  const fate = await fateOf(operation, sent)
  const settled = await settle(operation, fate)
  if (settled) return settled
  // The operation's nonce is still free in both cases, and the next one takes it.
  if (sent.is === 'unsent') return sent
  if (sent.is === 'reverted' && fate?.is === 'open')
    return { is: 'reverted', hash: sent.hash, error: withFate(new UserError(t('notRun')), 'reverted') }
  return {
    is: 'unsure',
    hash: sent.hash,
    pending: sent.is === 'unsure' && sent.pending,
    error: withFate(new UserError(t(sent.is === 'unsure' ? 'unconfirmed' : 'resultUnread')), 'unsure'),
    checkStatus: async () => {
      const later = sent.is === 'unsure' ? await sent.checkStatus() : sent
      return settle(operation, await fateOf(operation, later))
    },
  }
}

async function fateOf(operation: PqPendingRecord, sent: EvmOutcome | undefined): Promise<PqFate | undefined> {
  const inReceipt = sent?.is === 'done' ? landedInReceipt(sent.receipt, operation) : undefined
  return inReceipt?.success ? inReceipt : lookAtPqOperation(operation).catch(() => undefined)
}

/** The outcome, once the entry point's record or the end of the signature's validity tells it. */
async function settle(operation: PqPendingRecord, fate: PqFate | undefined): Promise<PqSettled | undefined> {
  if (!fate || fate.is === 'open' || fate.is === 'used') return undefined
  const stored = await pqOperations(operation.sender)
    .read()
    .catch(() => [])
  // A repetition can have the same hash, and is good for longer.
  const isLater = ({ validUntil }: PqPendingRecord) =>
    fate.is === 'expired' && validUntil > operation.validUntil
  const isIt = ({ userOpHash }: PqPendingRecord) => userOpHash === operation.userOpHash
  if (stored.some((one) => isIt(one) && isLater(one))) return undefined
  const rivals = stored.filter((one) => one.nonce === operation.nonce && !isIt(one) && !isLater(one))
  await closePqOperations([operation, ...rivals], fate)
  return fate.is === 'landed' ? endingOf(operation, fate, rivals) : unsent(new UserError(t('expired')))
}

function endingOf(
  { userOpHash: own, callDigest }: PqPendingRecord,
  { userOpHash, success, txHash: hash, costWei }: Landed,
  rivals: readonly PqPendingRecord[],
): PqSettled {
  // A repetition takes the nonce of the first try: whichever lands, it did what was asked for.
  const isSame = (rival: PqPendingRecord) =>
    rival.userOpHash === userOpHash && rival.callDigest === callDigest
  if (userOpHash !== own && !rivals.some(isSame))
    return unsent(new UserError(t('displaced'), { code: 'earlier-landed' }))
  if (success) return { is: 'done', hash, costWei }
  return { is: 'reverted', hash, costWei, error: withFate(new UserError(t('reverted')), 'reverted') }
}
