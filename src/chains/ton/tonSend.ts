import type { CoinSendOptions, CoinSendRequest } from '#chains/sending/coinSend.ts'
import { sendSigned, type SignedPayment } from '#chains/sending/sendSigned.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { type TypedPlan, typedPlan } from '#chains/sending/typedPlan.ts'
import { sendingT } from '#chains/texts.ts'
import { decodeBagOfCells } from '#core/chains/ton/bagOfCells.ts'
import { isValidTonAddress } from '#core/chains/ton/tonAddress.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import type { Outcome } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { broadcastTonBoc, getTonWalletState } from './tonClient.ts'

export const TON = { name: 'The Open Network', symbol: 'TON', decimals: 9, isValid: isValidTonAddress }

const VALID_SECS = 120
/** The wallet's state names no time, so the service gets this long to show a seqno that moved in the last second. */
const LAG_MS = 60_000
/** 0.01 TON: more than a transfer costs, the wallet's deployment included. */
const FEE_MARGIN = 10_000_000n

/** By address, the message that may still run. A second one with its seqno could not be told from it. */
const open = new Map<string, { plan: TypedPlan; seqno: number; untilMs: number }>()

export function prepareTonSend(request: CoinSendRequest): TypedPlan {
  return typedPlan(request, { ...TON, from: request.account.tonAddress })
}

/** Followed by the wallet's seqno: a message has no transaction to look up until it has run. */
export async function executeTonSend(plan: TypedPlan, options?: CoinSendOptions): Promise<Outcome> {
  const outcome = await sendSigned({
    ...options,
    plan,
    chain: 'ton',
    sign: (onSigning) => sign(plan, onSigning),
  })
  if (outcome.is === 'unsent') release(plan)
  return outcome
}

function release(plan: TypedPlan): void {
  if (open.get(plan.from)?.plan === plan) open.delete(plan.from)
}

async function sign(plan: TypedPlan, onSigning: () => void): Promise<SignedPayment> {
  const { from, toAddress, amountRaw: amount, memo } = plan
  const { account, keyring, fetch } = plan.payer
  const { seqno, balance } = await getTonWalletState(from, fetch)
  const earlier = open.get(from)
  if (earlier && earlier.seqno >= seqno && Date.now() < earlier.untilMs)
    throw new UserError(sendingT('earlierOpen'))
  // The wallet skips a payment that it can't afford and counts it all the same.
  if (amount + FEE_MARGIN > balance) throw new UserError(t('shortWithFee', { symbol: TON.symbol }))
  const validUntilSecs = Math.floor(Date.now() / 1000) + VALID_SECS
  const untilMs = validUntilSecs * 1000 + LAG_MS
  open.set(from, { plan, seqno, untilMs })
  onSigning()
  const transfer = { toAddress, amount, seqno, validUntilSecs, bounce: false, ...(memo && { comment: memo }) }
  const boc = await keyring.signTonTransfer(account.id, transfer)
  return {
    hash: bytesToHex(decodeBagOfCells(base64ToBytes(boc)).hash),
    validUntilMs: untilMs,
    submit: () => broadcastTonBoc(boc, fetch).then(() => ({ is: 'pending' })),
    lookUp: async () => {
      // "expired" counts only after `validUntilMs`.
      if ((await getTonWalletState(from, fetch)).seqno <= seqno) return { is: 'expired' }
      release(plan)
      return { is: 'done' }
    },
  }
}
