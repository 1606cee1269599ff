import { localizeSendWarning } from '#app/i18n/localizeTransactionText.ts'
import type { News } from '#app/ui/flow/useFlow.ts'
import { No } from '#app/ui/flow/flow.ts'
import type { ChainDescriptor } from '#chains/core/chains.ts'
import { type EvmTransferPlan, prepareEvmTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { sendT } from './texts.ts'

export interface Transfer {
  account: WalletAccount
  chain: ChainDescriptor
  row: PortfolioRow
  to: Hex
  raw: bigint
  plan: EvmTransferPlan
}

/** Works out a transfer for the review, or says why it can't be made. */
export async function planTransfer(wanted: Omit<Transfer, 'plan'>): Promise<Transfer | No> {
  const { account, chain, row, to, raw } = wanted
  const plan = await prepareEvmTransfer({
    chain,
    token: row.token,
    from: account.evmAddress,
    to,
    amountRaw: raw,
  })
  const block = plan.warnings.find(({ level }) => level === 'block')
  return block ? new No(localizeSendWarning(block.code, block.message)) : { ...wanted, plan }
}

/** Signs, sends and follows it. What it throws says what became of the money. */
export async function makeTransfer(transfer: Transfer, tell: (news: News) => void): Promise<Hex> {
  const { account, chain, row, to, raw, plan } = transfer
  const { symbol, decimals } = row.token
  if (!plan.tx.to) throw new Error('There is nothing to sign')
  const outcome = await sendCall({
    chain,
    account,
    keyring,
    call: plan.tx,
    intent: plan,
    record: {
      symbol,
      amountUi: displayNumber(raw, decimals),
      recipient: to,
      usdAtSend: null,
      passkeyAccount: false,
    },
    onStep: (step, hash) => tell({ doing: sendT(`status.${step}`), ...(hash && { hash }) }),
  })
  if (outcome.is === 'done') return outcome.hash
  throw outcome.error
}
