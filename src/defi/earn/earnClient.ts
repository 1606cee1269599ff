import { backendClient } from '#config/backendClient.ts'
import { EARN_DOMAIN } from '#config/deployment/yields.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import {
  EARN_CHAINS,
  type EarnStrategy,
  type EarnVault,
  minimumDepositOf,
  parseStrategy,
  parseVaults,
  STRATEGY_CHAINS,
} from './core/earnRecords.ts'
import { earnSignInMessage } from './core/earnSignInMessage.ts'
import { earnT as t } from './texts.ts'

async function ask(path: `/${string}`, fetch: Fetch = serviceFetch.backend, body?: object) {
  try {
    return asRecord(await backendClient.json(`/earn${path}`, { fetch, body, timeoutMs: 20_000 }))
  } catch (error) {
    if (!(error instanceof HttpError)) throw error
    const said = asRecord(attempt((): unknown => JSON.parse(error.text)))
    const reason = asText(said['error']) || asText(said['message'])
    if (body && reason && error.status < 500) throw new ServiceRefusal('Earn', reason)
    const excerpt = body ? ` ${error.text.slice(0, 140)}` : ''
    throw new Error(`Earn ${path}: ${error.status}${excerpt}`, { cause: error })
  }
}

export async function fetchEarnMinimum(fetch?: Fetch): Promise<number> {
  return minimumDepositOf(await ask('/config', fetch))
}

/** With their yield over 30 days. */
export async function fetchEarnVaults(fetch?: Fetch): Promise<EarnVault[]> {
  return parseVaults(await ask(`/vaults?chains=${[...EARN_CHAINS.keys()].join()}&window=30`, fetch))
}

export async function fetchEarnRankings(capital: number, fetch?: Fetch): Promise<EarnVault[]> {
  return parseVaults(
    await ask(`/vaults/rankings?capital=${capital}&maxPositions=3&chains=${STRATEGY_CHAINS.join()}`, fetch),
  )
}

/** Closed ones too. */
export async function fetchEarnStrategies(wallet: string, fetch?: Fetch): Promise<EarnStrategy[]> {
  const { strategies } = await ask(`/strategies?wallet=${encodeURIComponent(wallet)}`, fetch)
  if (!Array.isArray(strategies ?? [])) throw new TypeError('Earn gave no list of strategies.')
  return asList(strategies).flatMap((entry) => parseStrategy(entry) ?? [])
}

interface Author {
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress'>
  readonly keyring: Pick<KeyringCalls, 'signPersonalMessage'>
  readonly domain?: string
}

/** Signs a message and moves no money. */
export async function createEarnStrategy(
  { account, keyring, domain = EARN_DOMAIN }: Author,
  capitalUsdc: number,
  fetch?: Fetch,
): Promise<EarnStrategy> {
  const path = '/strategies'
  const name = `ZELVAR ${new Date().toISOString().slice(0, 10)}`
  const body = { name, capital_usdc: capitalUsdc, max_positions: 2, chain_ids: STRATEGY_CHAINS }
  const nonce = bytesToHex(crypto.getRandomValues(new Uint8Array(12)))
  const wallet = account.evmAddress
  const message = earnSignInMessage({
    domain,
    wallet,
    action: 'strategy.create',
    path,
    body,
    nonce,
    nowMs: Date.now(),
  })
  const signature = await keyring.signPersonalMessage(account.id, message)
  const strategy = parseStrategy(
    (await ask(path, fetch, { ...body, siwe: { message, signature } }))['strategy'],
  )
  if (!strategy) throw new UserError(t('earn.noDeposit'))
  return strategy
}

const calldata = (id: string, kind: 'deposit' | 'withdraw', fetch?: Fetch) =>
  ask(`/strategies/${encodeURIComponent(id)}/calldata/${kind}`, fetch, {})

/** The approvals, then the deposits. Unchecked; never empty. */
export async function fetchDepositCalldata(id: string, fetch?: Fetch): Promise<readonly unknown[]> {
  const { approvalsNeeded, transactions } = await calldata(id, 'deposit', fetch)
  if (asList(transactions).length === 0) throw new UserError(t('earn.noDeposit'))
  return [...asList(approvalsNeeded), ...asList(transactions)]
}

/** Unchecked; never empty. */
export async function fetchWithdrawCalldata(id: string, fetch?: Fetch): Promise<readonly unknown[]> {
  const { transactions, fallback } = await calldata(id, 'withdraw', fetch)
  if (asList(transactions).length > 0) return asList(transactions)
  throw new UserError(t(fallback === 'delete' ? 'earn.nothingYet' : 'earn.noWithdrawal'))
}
