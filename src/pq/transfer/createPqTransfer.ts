import { loadPqAccount } from '#pq/account/loadPqAccount.ts'
import { readPqFees } from '#pq/account/readPqFees.ts'
import { activeChain } from '#chains/activeChain.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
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
  preview: IntentQuote,
  bitcoin: PqTransferBitcoin | undefined,
): Promise<CreatedPqTransfer> {
  // Two orders at once could be given the same address of a Bitcoin vault.
  return withLock(`zelvar-pq-transfer-new:${account.id}`, async () => {
    const { from, to, isExternal, fromAsset, toAsset, amountRaw } = order
    if (from === 'monad' || from === 'ethereum') await checkPqEvmSendFunds({ account, keyring }, from, order)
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

/** Fees rise while somebody thinks: what a vault can't pay isn't ordered. */
async function checkPqEvmSendFunds(
  owner: Parameters<typeof loadPqAccount>[0],
  net: PqNetwork,
  { fromAsset, amountRaw }: PqTransferOrder,
): Promise<void> {
  const state = await loadPqAccount(owner, net)
  if (!state.contractsLive) throw new UserError(t('cantSend'))
  if (fromAsset.contract === null) {
    if (amountRaw > (await readPqFees(state)).sendable) throw new UserError(t('leavesNoFee'))
  } else if (state.balance + state.deposit === 0n)
    throw new UserError(t('noCoinForFee', activeChain(net).gasToken))
}
