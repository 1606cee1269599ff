import { noticeLock } from '#app/session/noticeLock.ts'
import { takeEvmFee } from '#chains/evm/evmFee.ts'
import { takeSolanaFee } from '#chains/solana/solanaFee.ts'
import { chainById } from '#core/chains/chains.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { type OnProgress, type Outcome, report, type Settled, unsent } from '#lib/outcome.ts'
import { randomId } from '#lib/randomId.ts'
import { UserError } from '#lib/UserError.ts'
import { holdDeclines, settleReceipt } from '#receipts/settleReceipt.ts'
import { rowPayer } from '#send/walletPayer.ts'

import type { HopOrder } from './core/swapRail.ts'
import type { PrivateSwapPlan } from './planPrivateSwap.ts'
import { privateSwapOrders } from './privateSwapOrders.ts'
import type { SwapRails } from './swapRails.ts'
import { noteRecipient } from './transferRecipients.ts'
import { privacySwapT as t } from './texts.ts'

/** An order may deliver this much less than the quote that was reviewed. */
const MOST_DRIFT_PERCENT = 3

interface Conversion {
  readonly keyring: KeyringCalls
  readonly rails: SwapRails
  /** The order's id, once it is written down. */
  readonly onOpened?: (orderId: string) => void
}

export const spendText = ({ row, amountRaw }: PrivateSwapPlan): string =>
  `${amountText(amountRaw, row.token.decimals)} ${row.token.symbol}`

/** Opens the order, writes it down, and pays it once. The order is never paid again, whatever became of this payment. */
export function convertPrivately(...asked: Parameters<typeof openAndPay>): Promise<Outcome> {
  return holdDeclines(openAndPay(...asked))
}

async function openAndPay(
  plan: PrivateSwapPlan,
  { keyring, rails, onOpened }: Conversion,
  onProgress?: OnProgress,
): Promise<Outcome> {
  const begunAtMs = Date.now()
  const job = randomId()
  const { account, row, quote, request } = plan
  let order: HopOrder
  try {
    report(onProgress, { doing: t('pv.creating') })
    order = await rails[quote.provider].createOrder(request)
    if (order.toAmount * 100 < quote.toAmount * (100 - MOST_DRIFT_PERCENT))
      throw new UserError(t('pv.err.moved'))
    if (order.depositMemo) throw new UserError(t('pv.err.memo'))
    await noteRecipient(keyring, account.id, { orderId: order.orderId, name: plan.recipientName })
    await writeDown(plan, order)
    onOpened?.(order.orderId)
  } catch (error) {
    return unsent(error)
  }
  const { orderId, depositAddress } = order
  const { ended: paid, wasLocked } = await noticeLock(() =>
    rowPayer(row)({
      account,
      keyring,
      depositAddress,
      job,
      // What the person confirmed, whatever the order asks for.
      amount: request.amount,
      mostFee: plan.depositFee?.most,
      onProgress: (progress) => {
        const { hash, operation, waitUntil } = progress
        const depositTx = hash ?? operation
        if (waitUntil && depositTx) waitUntil(noteDeposit(orderId, depositTx, true))
        onProgress?.(progress)
      },
    }),
  )
  if (paid.is === 'done' || paid.is === 'unsure')
    await settleReceipt('privacy', executionOf(plan, order), begunAtMs)
  const settle = async (outcome: Settled) => {
    if (outcome.is !== 'done') return noteDeposit(orderId, undefined)
    await noteDeposit(orderId, outcome.hash, false, !wasLocked)
    if (quote.provider === 'exolix') await takeFee(plan, { keyring, job }, onProgress)
  }
  if (paid.is !== 'unsure') {
    await settle(paid).catch(console.error)
    return paid
  }
  const checkStatus = async () => {
    const later = await paid.checkStatus()
    if (later) await settle(later).catch(console.error)
    return later
  }
  return { ...paid, checkStatus }
}

const executionOf = (plan: PrivateSwapPlan, { provider, orderId, statusUrl }: HopOrder) => ({
  chainId: provider,
  hash: orderId,
  ...(statusUrl && { explorer: statusUrl }),
  summary: `${spendText(plan)} → ${plan.output.code}`,
})

async function writeDown(plan: PrivateSwapPlan, order: HopOrder): Promise<void> {
  const { orderId, provider, statusUrl } = order
  const { output } = plan
  const spend = spendText(plan)
  await privateSwapOrders.change((orders) => [
    {
      orderId,
      provider,
      ...(statusUrl && { statusUrl }),
      outputCode: output.code,
      spend,
      createdAt: Date.now(),
    },
    ...orders.filter((one) => one.orderId !== orderId),
  ])
}

const noteDeposit = (orderId: string, depositTx: string | undefined, isOpen = false, isSeen = false) =>
  privateSwapOrders.patch(orderId, (order) => ({
    ...order,
    depositTx,
    depositUnconfirmed: isOpen || undefined,
    seen: isSeen || undefined,
  }))

/** The exchange's price doesn't hold the wallet's fee. The swap goes on without it. */
async function takeFee(
  { account, row, amountRaw: basisRaw }: PrivateSwapPlan,
  by: { readonly keyring: KeyringCalls; readonly job: string },
  onProgress: OnProgress | undefined,
): Promise<void> {
  const chain = chainById(row.chainId)
  if (!chain) return
  const onStatus = (doing: string) => report(onProgress, { doing })
  const fee = { account, ...by, token: row.token.address, basisRaw, onStatus }
  const result = await (chain.kind === 'solana'
    ? takeSolanaFee({ ...fee, chain })
    : takeEvmFee({ ...fee, chain, side: 'input' }))
  if (!result.ok) console.warn('[zelvar fee] private swap: fee transfer failed', result.error)
}
