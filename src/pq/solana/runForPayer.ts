import { noteActivity } from '#app/session/useWalletStore.ts'
import { activeChain } from '#chains/activeChain.ts'
import { assertOnce, unlistedCall } from '#chains/once.ts'
import { keepPayment, type PaidOut } from '#chains/payments.ts'
import { sendSolana } from '#chains/solana/sendSolana.ts'
import { latestSolanaBlockhash } from '#chains/solana/solanaTransfer.ts'
import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { compileSolanaMessage, type SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { PqSolanaVaultInfo } from '#keyring/protocol/pq.ts'
import { type OnProgress, type Outcome, report, type Settled, unsent } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'

import { refuseFailing } from './simulateVaultTx.ts'
import { vaultT as t } from './texts.ts'

/** The wallet's account whose recovery phrase holds the keys. Its ordinary address pays the fees and uploads. */
export interface VaultOwner {
  readonly account: Pick<WalletAccount, 'id' | 'solanaAddress'>
  readonly keyring: Pick<
    KeyringCalls,
    'pqSolanaInfo' | 'signPqSolanaExec' | 'signPqSolanaRotate' | 'signSolanaMessage'
  >
}

export interface VaultRequest extends VaultOwner {
  /** What the person confirmed: it is run once, however often it is sent. */
  readonly intent?: object | undefined
  /** How long the last transaction is followed before it counts as unsure; long enough to expire by default. */
  readonly timeoutMs?: number | undefined
  readonly onProgress?: OnProgress | undefined
  /** What leaves the vault with it, for the list of payments. */
  readonly paid?: PaidOut | undefined
}

/** `transactions` counts those that prepared the last one too. */
export interface VaultLanded {
  readonly transactions?: number
}

export type VaultOutcome = Outcome<VaultLanded>

export interface OpenVault {
  readonly chain: ChainDescriptor
  readonly info: PqSolanaVaultInfo
  readonly tell: (step: 'init' | 'sign' | 'upload' | 'execute') => void
  /** Sends a transaction that moves nothing out of the vault. Throws unless it has landed. */
  readonly land: (
    instructions: readonly SolanaInstruction[],
    options?: { trusting: boolean },
  ) => Promise<void>
}

/** A message for the fee payer to sign. */
export type Compile = (blockhash: string) => Uint8Array

const STEP_TIMEOUT_MS = 60_000
const ONCE = 'pq vault'

export const vaultLock = (payer: string): string => `zelvar-pq-vault:${payer}`

/** Only the transaction that `prepare` gives can move money, so whatever fails before it is "unsent". Never throws. */
export function runForPayer(
  request: VaultRequest,
  prepare: (vault: OpenVault) => Promise<Compile>,
): Promise<VaultOutcome> {
  const { account, intent } = request
  return payOnce(intent, () => withLock(vaultLock(account.solanaAddress), () => run(request, prepare)))
}

async function run(
  { account, keyring, timeoutMs, onProgress, paid }: VaultRequest,
  prepare: (vault: OpenVault) => Promise<Compile>,
): Promise<VaultOutcome> {
  const chain = activeChain('solana')
  const draft = async (compile: Compile) => {
    const latest = await latestSolanaBlockhash(chain)
    return { ...latest, messageBytes: compile(latest.blockhash) }
  }
  let transactions = 1
  let last: Compile
  try {
    report(onProgress, { step: 'preparing' })
    if (!PQ_VAULT_PROGRAM_ID) throw new UserError(t('notLive'))
    await assertOnce(chain, account.solanaAddress, ONCE)
    last = await prepare({
      chain,
      info: await keyring.pqSolanaInfo(account.id, 0),
      tell: (step) => report(onProgress, { step: 'preparing', doing: t(`step.${step}`) }),
      land: async (instructions, { trusting } = { trusting: false }) => {
        const compile: Compile = (blockhash) =>
          compileSolanaMessage(account.solanaAddress, blockhash, instructions)
        const check = async (message: Uint8Array) =>
          trusting || refuseFailing(chain, message, t('payerShort'))
        transactions += 1
        const build = () => draft(compile)
        const outcome = await sendSolana({
          chain,
          account,
          keyring,
          build,
          check,
          timeoutMs: STEP_TIMEOUT_MS,
        })
        if (outcome.is === 'unsent') throw outcome.error
        if (outcome.is !== 'done') throw new UserError(t('notPrepared'), { cause: outcome.error })
        noteActivity()
      },
    })
  } catch (error) {
    return unsent(error)
  }
  const told: OnProgress = (progress) =>
    report(onProgress, progress.step === 'waiting' ? { ...progress, doing: t('step.confirm') } : progress)
  const payer = { network: chain.id, accountId: account.id, payer: account.solanaAddress }
  const kept = paid
    ? { ...paid, ...payer, isFromVault: true, once: ONCE }
    : unlistedCall({ ...payer, once: ONCE })
  const sent = await keepPayment(kept, told, (onKeptProgress) =>
    sendSolana({
      chain,
      account,
      keyring,
      build: () => draft(last),
      // It has been simulated, and nodes look again before they take it.
      check: async () => undefined,
      timeoutMs,
      onProgress: onKeptProgress,
    }),
  )
  const counted = (settled: Settled): Settled<VaultLanded> =>
    settled.is === 'unsent' ? settled : { ...settled, transactions }
  if (sent.is !== 'unsure') return counted(sent)
  return { ...sent, checkStatus: () => sent.checkStatus().then((later) => later && counted(later)) }
}
