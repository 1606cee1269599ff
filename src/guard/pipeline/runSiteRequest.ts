// From the person's yes to the site's result: enforce, sign, commit.

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { isConnectRequest } from '#guard/core/siteMethods.ts'
import type { GrantedSite } from '#guard/permissions/core/siteGrant.ts'
import { connectChoiceOf } from '#guard/permissions/resolutions.ts'
import { grantOf, grantSite } from '#guard/permissions/sitePermissions.ts'
import { FAMILIES, type SiteFamily } from '#guard/requests/siteRequest.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fate } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'

import { enforceDecision, requireReputationAck } from './gates.ts'
import { signDappRequest } from './sign/signDappRequest.ts'
import type { SiteCall } from './siteCall.ts'
import { t } from './texts.ts'
import type { DappRequest } from './useSiteQueue.ts'

export interface CarriedOut {
  readonly result: unknown
  /** Whether the grant, and the spend in it, reached storage. */
  readonly isSaved: boolean
  /** What the person must know and the site may not tell them. */
  readonly doubt?: string | undefined
}

/** Throws a refusal. Once something is signed or connected, it no longer throws. */
export async function runSiteRequest(entry: DappRequest): Promise<CarriedOut> {
  const { id, call, request, site } = entry
  if (call.refusal) throw new UserError(call.refusal)
  if (isConnectRequest(request.method)) return connect(entry)
  if (!site) throw new UserError(t('refuse.stillChecking'))
  // One request of a site at a time, in all its tabs and sessions: each is decided with the spend of the one before.
  const { origin = '' } = grantOf(site.input.grantKey) ?? {}
  return withLock(`zelvar-site-grant:${origin}`, async () => {
    const commit = enforceDecision(id, site)
    let doubt: string | undefined
    const signer = {
      account: boundAccount(entry),
      keyring: tellingWhen(commit.signed),
      repeats: entry.repeats,
    }
    try {
      const result = await signDappRequest(site, signer, (sentence) => (doubt = sentence))
      return { result: result ?? null, isSaved: commit.isSaved(), doubt }
    } catch (error) {
      if (!WAS_SENT.includes(asRecord(error)['fate'])) commit.neverSent()
      throw error
    }
  })
}

const WAS_SENT: readonly unknown[] = ['reverted', 'partial'] satisfies Fate[]

/** The key ring, which tells of each signature before anybody else has it. */
function tellingWhen(onSigned: () => void): KeyringCalls {
  return new Proxy(keyring, {
    get(target, name) {
      const call = target[name as keyof KeyringCalls] as (...args: unknown[]) => Promise<unknown>
      if (!String(name).startsWith('sign')) return call
      return async (...args: unknown[]) => {
        const signature = await call(...args)
        onSigned()
        return signature
      }
    },
  })
}

async function connect(entry: DappRequest): Promise<CarriedOut> {
  const { id, call, reputation } = entry
  if (!reputation) throw new UserError(t('refuse.stillChecking'))
  if (!call.connect) throw new UserError(t('refuse.method', { method: entry.request.method }))
  requireReputationAck(id, reputation)
  const choice = connectChoiceOf(id)
  const { result, grantKey = call.grantKey } = await call.connect(boundAccount(entry))
  return {
    result,
    isSaved: !grantKey || grantOf(grantKey) !== undefined || grantSite(siteOf(call, grantKey), choice),
  }
}

/** The account that a request was queued for. A connect that came while the wallet was locked takes the active one. */
export function accountOf(
  { call, request }: DappRequest,
  { accounts, account: active }: { accounts: readonly WalletAccount[]; account: WalletAccount | null },
): WalletAccount | undefined {
  if (call.account) return accounts.find(({ id }) => id === call.account?.id)
  return isConnectRequest(request.method) ? (active ?? undefined) : undefined
}

function boundAccount(entry: DappRequest): WalletAccount {
  const wallet = useWalletStore.getState()
  if (wallet.status !== 'unlocked') throw new UserError(t('signer.locked'))
  const account = accountOf(entry, wallet)
  if (!account) throw new UserError(t(entry.call.account ? 'signer.gone' : 'signer.noEvm'))
  const families = familiesOf(entry.call).map((one) => FAMILIES[one])
  if (!families.some(({ address }) => account[address]))
    throw new UserError(t('signer.noAddress', { family: families[0]?.name ?? '' }))
  return account
}

/** A WalletConnect proposal is for whichever of these addresses the account has. */
export const familiesOf = ({ peer, grantKey, family }: SiteCall): readonly SiteFamily[] =>
  peer && !grantKey ? ['evm', 'solana'] : [family]

export function siteOf({ transport, origin, originVerified, peer }: SiteCall, key: string): GrantedSite {
  return { key, transport, origin, ...(transport === 'wc' && { originVerified, name: peer?.name }) }
}
