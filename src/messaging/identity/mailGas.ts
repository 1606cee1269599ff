import { getBalance } from 'viem/actions'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { readHeld } from '#chains/evm/monadKeeps.ts'
import { fundMailAddress } from '#chains/mail/mailWrites.ts'
import { currentMaxFee, monadChain, monadClient } from '#chains/mail/monadChain.ts'
import { mailBudget, mailPostGasEstimate } from '#core/mail/mailGas.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress } from '#lib/outcome.ts'
import type { Mailer } from '#messaging/Mailer.ts'

import { mailIdentityStatus } from './mailIdentity.ts'
import { freshMailSettings, mailSettings } from './mailSettings.ts'

/** Below 0.002 MON the mail key doesn't send. */
export const MIN_SEND_GAS_WEI = 2_000_000_000_000_000n

export interface MailGasStatus {
  readonly mailAddress: Hex
  readonly gasWei: bigint
  readonly messagesLeft: number
  readonly suggestedWei: bigint
  /** What the publication of the keys takes at most. */
  readonly publishWei: bigint
}

/** A bundle with its self-signature. */
const PUBLISH_BYTES = 9200

/** With the margin of the pipeline, which pays for the gas limit. */
export const mailCostWei = (payloadBytes: number, feePerGas: bigint): bigint =>
  (mailPostGasEstimate(payloadBytes) * feePerGas * 12n) / 10n

export async function mailGasStatus(mailer: Mailer): Promise<MailGasStatus> {
  const [{ mailAddress, gasWei }, fee] = await Promise.all([mailIdentityStatus(mailer), currentMaxFee()])
  return { mailAddress, gasWei, ...mailBudget(gasWei, fee), publishWei: mailCostWei(PUBLISH_BYTES, fee) }
}

/** What the account has, and what Monad keeps of it. */
export const heldMon = ({ evmAddress }: Pick<WalletAccount, 'evmAddress'>): ReturnType<typeof readHeld> =>
  readHeld(monadChain(), evmAddress as Hex, 'native')

/** What the mail key lacks to post so much; nothing or less when it can. */
export async function missingForPost({ accountId, keyring }: Mailer, payloadBytes: number): Promise<bigint> {
  const { rotation } = await freshMailSettings()
  const address = await keyring.mailAddress(accountId, rotation)
  const [gasWei, fee] = await Promise.all([getBalance(monadClient(), { address }), currentMaxFee()])
  return mailCostWei(payloadBytes, fee) - gasWei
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
