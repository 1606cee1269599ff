import { type ExtApprovalRequest, isExtConnect } from '#extension/messages.ts'
import { clipText } from '#guard/core/clipText.ts'
import { isTypedDataMethod } from '#guard/core/siteMethods.ts'
import { siteNearAccount } from '#guard/near/nearAnswers.ts'
import { grantKeyOf } from '#guard/permissions/core/siteGrant.ts'
import { chainByNumericId } from '#guard/pipeline/chainByNumericId.ts'
import {
  type AccountResolution,
  resolveEvmSigner,
  resolveNearSigner,
  resolveSolanaSigner,
} from '#guard/pipeline/resolveSigner.ts'
import type { SiteAnswer, SiteCall } from '#guard/pipeline/siteCall.ts'
import type { SiteFamily } from '#guard/requests/siteRequest.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { t } from './texts.ts'

export interface Accounts {
  readonly accounts: readonly WalletAccount[]
  /** The active one. */
  readonly account: WalletAccount | null
}

const CONNECT_RESULTS = new Map<string, (account: WalletAccount) => unknown>([
  ['eth_requestAccounts', ({ evmAddress }) => [evmAddress]],
  ['sol_connect', ({ solanaAddress }) => ({ publicKey: solanaAddress })],
  ['near_signIn', (account) => [siteNearAccount(account)]],
])

function familyOf(method: string): SiteFamily {
  if (method.startsWith('sol_')) return 'solana'
  return method.startsWith('near_') ? 'near' : 'evm'
}

/** The active account serves connects only: everything else is signed by the account that the site was granted. */
export function resolveExtAccount(
  { method, params, granted = [], grantedSolana, grantedNear }: ExtApprovalRequest,
  { accounts, account: active }: Accounts,
): AccountResolution {
  if (isExtConnect(method)) {
    const address = method === 'eth_requestAccounts' ? granted[0]?.toLowerCase() : undefined
    const account = accounts.find(({ evmAddress }) => evmAddress.toLowerCase() === address) ?? active
    if (!account) return { error: t('ext.noAccount') }
    return method === 'sol_connect' && !account.solanaAddress ? { error: t('ext.noSolana') } : { account }
  }
  if (familyOf(method) === 'near') return resolveNearSigner(grantedNear, accounts)
  if (familyOf(method) === 'solana') return resolveSolanaSigner(grantedSolana, accounts)
  return method === 'eth_sendTransaction' || method === 'personal_sign' || isTypedDataMethod(method)
    ? resolveEvmSigner(method, params, granted, accounts)
    : { error: t('ext.unsupported', { method: clipText(method) }) }
}

export function extSiteCall(
  id: string,
  request: ExtApprovalRequest,
  wallet: Accounts,
  send: (message: object) => Promise<void>,
): SiteCall {
  const { origin, method, params } = request
  const chainId = Number(request.chainId)
  const family = familyOf(method)
  const chain = family === 'evm' ? chainByNumericId(chainId) : undefined
  const resolved = resolveExtAccount(request, wallet)
  const noChain = method === 'eth_sendTransaction' && !chain ? t('ext.noNetwork', { n: chainId }) : undefined
  const error = 'error' in resolved ? resolved.error : noChain
  const resultOf = CONNECT_RESULTS.get(method)
  return {
    id,
    transport: 'ext',
    origin,
    originVerified: true,
    grantKey: grantKeyOf('ext', origin),
    family,
    method,
    params,
    chain,
    account: 'account' in resolved ? resolved.account : undefined,
    refusal: error,
    staysOnFailure: true,
    connect: resultOf && ((account) => ({ result: resultOf(account) })),
    deliver: (answer) => send({ id, ...messageOf(method, answer) }),
  }
}

function messageOf(method: string, answer: SiteAnswer) {
  if (answer.is === 'rejected') return { type: 'zelvar-reject' }
  if (answer.is === 'failed') return { type: 'zelvar-reject', reason: answer.message }
  return { type: 'zelvar-approve', [method === 'eth_requestAccounts' ? 'accounts' : 'result']: answer.result }
}
