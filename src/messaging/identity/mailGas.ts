import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { fundMailAddress } from '#chains/mail/mailWrites.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { mailBudget } from '#core/mail/mailGas.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress } from '#lib/outcome.ts'
import type { Mailer } from '#messaging/Mailer.ts'

import { mailIdentityStatus } from './mailIdentity.ts'
import { mailSettings } from './mailSettings.ts'

/** Below 0.002 MON the mail key neither publishes nor sends. */
export const MIN_SEND_GAS_WEI = 2_000_000_000_000_000n

export interface MailGasStatus {
  readonly mailAddress: Hex
  readonly gasWei: bigint
  readonly messagesLeft: number
  readonly suggestedWei: bigint
}

export const maxFeePerGas = async (): Promise<bigint> => feeCap(await networkFees(monadClient())) || 1n

export async function mailGasStatus(mailer: Mailer): Promise<MailGasStatus> {
  const [{ mailAddress, gasWei }, fee] = await Promise.all([mailIdentityStatus(mailer), maxFeePerGas()])
  return { mailAddress, gasWei, ...mailBudget(gasWei, fee) }
}

export function fundMailKeyFrom(
  { accountId, keyring }: Mailer,
  account: WalletAccount,
  amountWei: bigint,
  onProgress?: OnProgress,
): Promise<EvmOutcome> {
  const sender = { accountId, keyring, rotation: mailSettings().rotation, onProgress }
  return fundMailAddress(sender, { account, keyring }, amountWei)
}
