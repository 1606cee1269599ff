import type { IntentToken } from '#intents/core/intentTokens.ts'
import { type IntentQuote, intentQuote } from '#intents/intentQuote.ts'
import type { KeyringProxy } from '#keyring/client/keyringOver.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'

import {
  PQ_TRANSFER_CHAIN_NAMES,
  type PqTransferChain,
  pqTransferQuoteHours,
} from './core/pqTransferChains.ts'
import type { PqTransferRecord } from './core/pqTransferRecord.ts'
import { type PqTransferBitcoin, reservePqVaultAddress } from './pqTransferBitcoin.ts'
import type { PqTransferLedger } from './pqTransferLedger.ts'
import { quoteDepositFee } from './quoteDepositFee.ts'
import { transferT as t } from './texts.ts'

/** A transfer that the form has nothing against. */
export interface PqTransferOrder {
  readonly from: PqTransferChain
  readonly to: PqTransferChain
  readonly isExternal: boolean
  readonly fromAsset: IntentToken
  readonly toAsset: IntentToken
  readonly amountRaw: bigint
  readonly recipient: string
  /** The source vault's address. A Bitcoin vault takes a fresh one instead. */
  readonly refundTo: string
}

/** What the person has seen. */
export interface PqTransferPreview extends Pick<IntentQuote, 'minAmountOut'> {
  /** The network fee at most, where the vault's network has a price of its own. */
  readonly mostFee?: bigint | undefined
}

export interface CreatedPqTransfer {
  readonly record: PqTransferRecord
  /** It would deliver over 1 % less than the preview, so the person decides anew. */
  readonly hasMoved: boolean
}

const QUOTE_BOUND_BPS = 100n

/** Reserves the order and writes it down, where a reload finds it. Nothing is paid yet. */
export function createPqTransfer(
  { account, keyring }: { account: WalletAccount; keyring: KeyringProxy },
  ledger: PqTransferLedger,
  order: PqTransferOrder,
  preview: PqTransferPreview,
  bitcoin: PqTransferBitcoin | undefined,
): Promise<CreatedPqTransfer> {
  // Two orders at once could be given the same address of a Bitcoin vault.
  return withLock(`zelvar-pq-transfer-new:${account.id}`, async () => {
    const { from, to, isExternal, fromAsset, toAsset, amountRaw } = order
    await quoteDepositFee({ account, keyring }, order, preview.mostFee)
    const reserve = async () => {
      if (!bitcoin) throw new UserError(t('noFreeAddress'))
      return reservePqVaultAddress(keyring.pqbtc(account.id), bitcoin, ledger)
    }
    const refundTo = from === 'bitcoin' ? await reserve() : order.refundTo
    const recipient = to === 'bitcoin' && !isExternal ? await reserve() : order.recipient
    const quote = await intentQuote({
      origin: fromAsset,
      destination: toAsset,
      amountRaw,
      refundTo,
      recipient,
      deadlineHours: pqTransferQuoteHours(from),
      dry: false,
    })
    const { depositAddress, depositMemo, deadline, amountOut, minAmountOut } = quote
    if (!depositAddress) throw new UserError(t('cantCreate'))
    const record: PqTransferRecord = {
      depositAddress,
      ...(depositMemo !== null && { depositMemo }),
      from,
      to: isExternal ? 'external' : to,
      toChain: PQ_TRANSFER_CHAIN_NAMES[to],
      fromSymbol: fromAsset.symbol,
      toSymbol: toAsset.symbol,
      fromAsset: fromAsset.id,
      amount: amountText(amountRaw, fromAsset.decimals),
      expected: amountText(amountOut, toAsset.decimals),
      recipient,
      refundTo,
      createdAt: Date.now(),
      ...(deadline !== null && { deadline }),
      status: 'PENDING_DEPOSIT',
    }
    await ledger.change((records) => {
      if (records.some((one) => one.depositAddress === depositAddress)) throw new UserError(t('addressInUse'))
      return [record, ...records]
    })
    const least = preview.minAmountOut * (10_000n - QUOTE_BOUND_BPS)
    return { record, hasMoved: least <= 0n || minAmountOut * 10_000n < least }
  })
}
