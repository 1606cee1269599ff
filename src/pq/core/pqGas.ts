// What an operation of a post-quantum account can cost. Nobody bundles these operations: the wallet's main account submits
// them and pays, and the entry point pays it back from what the post-quantum account holds.

import { PQ_HOT_KEY_MAX_USES, PQ_HOT_KEY_WARN_USES, type PqNetwork } from '#core/pq/pqNetworks.ts'

interface NetworkGas {
  /** Charged as it is, for what the entry point can't measure: mostly the signature's calldata. */
  readonly preVerification: bigint
  /** A payment can create its recipient's account. */
  readonly newAccount: bigint
  /** What the main account holds ready, in percent of what it should need. */
  readonly headroomPercent: bigint
  /** A usual payment, and one that creates the account first. */
  readonly send: bigint
  readonly firstSend: bigint
}

export const PQ_CHAIN_GAS: Readonly<Record<PqNetwork, NetworkGas>> = {
  monad: {
    preVerification: 200_000n,
    newAccount: 80_000n,
    headroomPercent: 110n,
    send: 419_000n,
    firstSend: 568_000n,
  },
  ethereum: {
    preVerification: 115_000n,
    newAccount: 30_000n,
    headroomPercent: 125n,
    send: 325_000n,
    firstSend: 520_000n,
  },
}

/** For checking a signature, with the account's creation. */
export const PQ_VERIFICATION_GAS = 450_000n
export const PQ_ROTATE_CALL_GAS = 60_000n
const PQ_CALL_GAS_BASE = 25_000n
/** What a payment usually needs, for estimates. */
const USUAL_CALL_GAS = 60_000n
/** More than any usual route needs. Which one it will be isn't known before there is an amount. */
const SWAP_CALL_GAS = 1_500_000n
const TRANSACTION_GAS = 21_000n

/** The limit for a batch, from the node's estimate. `payments` counts its calls that carry coins. */
export function pqCallGas(estimate: bigint, payments: number, net: PqNetwork): bigint {
  const work = estimate > TRANSACTION_GAS ? estimate - TRANSACTION_GAS : 0n
  return PQ_CALL_GAS_BASE + (work * 13n) / 10n + BigInt(payments) * PQ_CHAIN_GAS[net].newAccount
}

/** All the gas that one operation can be charged for. */
export const pqOperationGas = (callGas: bigint, net: PqNetwork): bigint =>
  PQ_VERIFICATION_GAS + callGas + PQ_CHAIN_GAS[net].preVerification

/** The most that one operation can take from the account. */
export const pqPrefund = (callGas: bigint, maxFee: bigint, net: PqNetwork): bigint =>
  pqOperationGas(callGas, net) * maxFee

/** What the main account has to hold. It gets most of it back. */
export function pqPayerFrontNeed(net: PqNetwork, maxFee: bigint, callGas = USUAL_CALL_GAS): bigint {
  const { firstSend, headroomPercent } = PQ_CHAIN_GAS[net]
  return ((firstSend + callGas) * headroomPercent * maxFee) / 100n
}

/** What a review says about the fee of an operation. */
export interface PqFee {
  readonly about: bigint
  /** A promise: nothing is signed that could take more. */
  readonly most: bigint
}

/** `maxFee` is the network's price now. It may move a little while somebody reads. */
export function pqFeeOf({
  net,
  deployed,
  callGas,
  maxFee,
}: {
  readonly net: PqNetwork
  readonly deployed: boolean
  readonly callGas: bigint
  readonly maxFee: bigint
}): PqFee {
  return {
    about: estimatePqSendCost(deployed, maxFee, net).estimate,
    most: withMargin(pqPrefund(callGas, maxFee, net)),
  }
}

export interface PqSendCost {
  readonly estimate: bigint
  /** The most that the account can be charged. */
  readonly limit: bigint
  readonly payer: bigint
}

export function estimatePqSendCost(isDeployed: boolean, maxFee: bigint, net: PqNetwork): PqSendCost {
  const { send, firstSend } = PQ_CHAIN_GAS[net]
  return {
    estimate: (isDeployed ? send : firstSend) * maxFee,
    limit: pqPrefund(USUAL_CALL_GAS, maxFee, net),
    payer: pqPayerFrontNeed(net, maxFee),
  }
}

interface Funds {
  readonly balance: bigint
  /** With the entry point, for fees. */
  readonly deposit: bigint
}

/** How much of the network's own coin a payment can move. */
export const maxPqSendableNative = (funds: Funds, maxFee: bigint, net: PqNetwork): bigint =>
  leftBeside(PQ_CALL_GAS_BASE + PQ_CHAIN_GAS[net].newAccount + 30_000n, funds, maxFee, net)

export const maxPqSwappableNative = (funds: Funds, maxFee: bigint, net: PqNetwork): bigint =>
  leftBeside(SWAP_CALL_GAS, funds, maxFee, net)

function leftBeside(callGas: bigint, { balance, deposit }: Funds, maxFee: bigint, net: PqNetwork): bigint {
  const left = balance + deposit - withMargin(pqPrefund(callGas, maxFee, net))
  if (left <= 0n) return 0n
  return left < balance ? left : balance
}

/** What stays with the entry point when the rest of the deposit is moved out. */
export function pqDepositReserve(maxFee: bigint, net: PqNetwork): bigint {
  return withMargin(pqPrefund(150_000n, maxFee, net))
}

/** For a price that moves while somebody reads. */
export const withMargin = (amount: bigint) => (amount * 12n) / 10n

export const pqHotKeyRotateSoon = ({ hotUses }: { readonly hotUses: number }) =>
  hotUses >= PQ_HOT_KEY_WARN_USES
/** The contract refuses it: only a rotation still runs. */
export const pqHotKeyExhausted = ({ hotUses }: { readonly hotUses: number }) => hotUses >= PQ_HOT_KEY_MAX_USES
