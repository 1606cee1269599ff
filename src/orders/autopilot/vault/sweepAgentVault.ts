import { parseEther } from 'viem'
import { call as dryRun } from 'viem/actions'

import type { EvmOutcome, WithReceipt } from '#chains/evm/followCall.ts'
import { foundByAny } from '#chains/agreed.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { report } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { type JobStep, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import type { Holdings } from '#orders/autopilot/resolveMonadToken.ts'
import type { AgentOwner } from '#orders/autopilot/session/agentKeys.ts'
import { VAULT_TOKENS } from '#orders/autopilot/session/autopilotFeatures.ts'
import { VAULT_MON_RESERVE } from '#orders/autopilot/session/gasTankAdvice.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import { acquiredTokensFor } from '#portfolio/acquiredTokens.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'

import { kuruCancelCalls, kuruWithdrawCalls } from './kuruSweep.ts'
import { type AgentVaultStatus, readAgentVaultStatus } from './readAgentVaultStatus.ts'
import { emptyingCall, executeOnVault, makeVaultPlain, sendFromVault } from './vaultSending.ts'
import { type Ended, settleVaultReceipt, whenLanded } from './whenLanded.ts'

/** More than a sweep costs, or making the vault a plain account. */
const FEES_WEI = parseEther('0.05')
/** Of a token's transfer. */
const LEAST_FEE_WEI = parseEther('0.005')
const LAG_MS = 1500

type Send = (owner: AgentOwner) => Promise<EvmOutcome | undefined>
type Part = readonly [label: string, send: Send]

/** Answers with the hashes. */
export async function sweepAgentVault(owner: AgentOwner, portfolio: Holdings): Promise<Ended<string[]>> {
  const main = owner.account.evmAddress as Hex
  const status = await readAgentVaultStatus(owner)
  const transfers = await tokenTransfers(status.vault, main, candidatesOf(status, portfolio))
  if (transfers.length > 0 && status.vaultWei < LEAST_FEE_WEI) throw new UserError(t('noFee'))
  const parts = status.delegated ? inBatches(status, main, transfers) : oneByOne(status, main, transfers)
  const steps = parts.map(([label, send]): JobStep<WithReceipt> => ({
    label,
    idempotent: true,
    send: (onProgress) => {
      report(onProgress, { doing: label })
      return send({ ...owner, onProgress })
    },
  }))
  return whenLanded(await runJob(steps, { onProgress: owner.onProgress }), async ({ hash, steps: sent }) => {
    if (!hash) throw new UserError(t(status.live && status.vaultWei > 0n ? 'vaultKeeps' : 'vaultEmpty'))
    await settleVaultReceipt(hash, 'Swept the vault back to the main account')
    return sent.flatMap((step) => step?.hash ?? [])
  })
}

/** Kuru comes last: it can hold withdrawals back, and that must not keep the rest in the vault. */
function inBatches(status: AgentVaultStatus, main: Hex, transfers: readonly Call[]): Part[] {
  const { vault, vaultWei, live } = status
  const batch =
    (build: () => Call[] | Promise<Call[]>): Send =>
    async (owner) => {
      const calls = await build()
      return calls.length > 0 ? executeOnVault(owner, calls) : undefined
    }
  const value = vaultWei - VAULT_MON_RESERVE - FEES_WEI
  return [
    [
      t('sweeping'),
      batch(() => [...transfers, ...(value > 0n ? [{ to: main, value, data: '0x' } as const] : [])]),
    ],
    [t('sweepingKuru'), batch(() => kuruCancelCalls(vault))],
    [t('sweepingKuru'), batch(() => kuruWithdrawCalls(vault, main))],
    // Only a plain account may give away the last of its MON. The agent needs the vault as it is until it's revoked.
    ...(live || vaultWei < FEES_WEI
      ? []
      : [[t('returningMon'), makeVaultPlain] as const, lastMon(vault, main)]),
  ]
}

const lastMon = (vault: Hex, main: Hex): Part => [
  t('returningMon'),
  async (owner) => {
    // A node that lags still counts the fee of the step before.
    await pause(LAG_MS)
    const call = await emptyingCall(vault, main)
    return call && sendFromVault(owner, call)
  },
]

function oneByOne({ vault }: AgentVaultStatus, main: Hex, transfers: readonly Call[]): Part[] {
  return [
    ...transfers.map((call): Part => [
      t('returningToken', { token: call.to.slice(0, 8) }),
      (owner) => sendFromVault(owner, call),
    ]),
    lastMon(vault, main),
  ]
}

function candidatesOf({ session }: AgentVaultStatus, portfolio: Holdings): Hex[] {
  const held = portfolio?.rows.filter(({ chainId }) => chainId === 'monad').map(({ token }) => token) ?? []
  const tokens = [
    ...VAULT_TOKENS.values(),
    ...(session?.tokens ?? []),
    ...held,
    ...acquiredTokensFor('monad'),
  ]
  return [...new Set(tokens.map(({ address }) => address.toLowerCase()))].filter(
    (one): one is Hex => one !== 'native',
  )
}

/** A coin that one node can't read would stay behind, without MON for its way home. */
async function balanceIn(vault: Hex, token: Hex): Promise<bigint> {
  const chain = monad()
  const read = (from: ChainDescriptor) => readTokenBalance(from, vault, token)
  return read(chain).catch(async () => (await foundByAny(chain, read)) ?? 0n)
}

/** Anybody can send the vault a token that refuses to move. It stays, so that it can't hold the others back. */
async function tokenTransfers(vault: Hex, main: Hex, tokens: readonly Hex[]): Promise<Call[]> {
  const balances = await Promise.allSettled(tokens.map((token) => balanceIn(vault, token)))
  const [first] = balances
  // A single unreadable token is skipped. If none can be read, no node answers.
  if (first?.status === 'rejected' && balances.every(({ status }) => status === 'rejected'))
    throw first.reason
  const transfers = await Promise.all(
    tokens.map(async (token, at) => {
      const read = balances[at]
      const balance = read?.status === 'fulfilled' ? read.value : 0n
      if (balance === 0n) return []
      const transfer = { ...tokenTransfer(token, main, balance), value: 0n }
      const isStuck = await dryRun(monadPublicClient(), { ...transfer, account: vault }).then(
        () => false,
        (error: unknown) => Boolean(decodeRevert(error)),
      )
      return isStuck ? [] : [transfer]
    }),
  )
  return transfers.flat()
}
