/*
 * Turns a page's request into a call on the approval sheet. The reply is parked first, then the
 * accounts are read, after an unlock if need be, and the call is submitted with either a connect
 * step or the account that has to sign. The decision travels back through `deliver` to the parked
 * reply.
 */
import { useWalletStore } from '#app/session/useWalletStore.ts'
import {
  type DappConnection,
  type ProviderCall,
  accountsChanged,
  siteAccounts,
} from '#guard/core/routeSiteCall.ts'
import { siteNearAccount } from '#guard/near/nearAnswers.ts'
import { chainByNumericId } from '#guard/pipeline/chainByNumericId.ts'
import { resolveEvmSigner } from '#guard/pipeline/resolveSigner.ts'
import type { SiteAnswer, SiteCall } from '#guard/pipeline/siteCall.ts'
import { submitSiteCall } from '#guard/pipeline/sitePipeline.ts'
import { unlockedAccounts } from '#guard/pipeline/unlockedAccounts.ts'
import { FAMILIES } from '#guard/requests/siteRequest.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { type DappAnswer, browserPlugin, refusal } from './browserPlugin.ts'
import { appGrantKey } from './disconnectOrigin.ts'
import { isParked, parkReply, sendParkedReply } from './parkedReplies.ts'
import { t } from './texts.ts'
import { changeConnection, connectionOf, useDappBrowser } from './useDappBrowser.ts'

export interface BrowserRequest extends ProviderCall {
  readonly origin: string
}

const CONNECT_METHODS = { evm: 'eth_requestAccounts', solana: 'connect', near: 'signIn' }

export async function queueDappRequest(eventId: string, request: BrowserRequest): Promise<void> {
  const { origin, ns, method, params } = request
  // Read before any waiting, so a network switch made meanwhile doesn't move this request.
  const connection = connectionOf(origin)
  const id = parkReply(eventId, origin)
  const submit = async (accounts: readonly WalletAccount[]) => {
    // The browser may have closed or the site been disconnected during the unlock. The page has
    // then had its answer, and the person shouldn't be asked.
    if (!isParked(id)) return
    await submitSiteCall({
      id,
      transport: 'app',
      origin,
      originVerified: true,
      grantKey: appGrantKey(origin),
      family: ns,
      method,
      params,
      chain: chainByNumericId(connection.chainId),
      ...(method === CONNECT_METHODS[ns]
        ? { connect: (account) => ({ result: storeConnection(request, account) }) }
        : connectedAccountFor(connection, request, accounts)),
      // Throws when the page can't be reached, and the reply stays parked for another try.
      deliver: (answer) => sendParkedReply(id, browserAnswer(answer)),
    })
  }
  const { status, accounts } = useWalletStore.getState()
  if (status !== 'locked') return submit(accounts)
  // The native browser steps aside for the lock screen, and stays away until the request is on the sheet.
  countAwaitingUnlock(1)
  // Not awaited here, as the count has to drop once the request is handed over, not after its
  // review. Dropping it earlier would show the browser for a moment before the sheet.
  const reviewed = submit(await unlockedAccounts())
  countAwaitingUnlock(-1)
  await reviewed
}

/**
 * A count and not a flag, since several requests can wait for the same unlock: with two waiting,
 * the first to finish leaves 1 and the view stays hidden.
 */
const countAwaitingUnlock = (step: number) =>
  useDappBrowser.setState(({ awaitingUnlock }) => ({ awaitingUnlock: awaitingUnlock + step }))

function connectedAccountFor(
  { evmAccounts, solanaAccount, nearAccount }: DappConnection,
  { ns, method, params }: BrowserRequest,
  accounts: readonly WalletAccount[],
): Pick<SiteCall, 'account' | 'refusal'> {
  const address = { evm: evmAccounts[0], solana: solanaAccount, near: nearAccount }[ns] ?? ''
  // Ignores case, because the same EVM address can be written with or without its checksum
  // capitals.
  const account = accounts.find((one) => one[FAMILIES[ns].address].toLowerCase() === address.toLowerCase())
  if (!account) return { refusal: t('browser.accountGone', { address: address.slice(0, 10) }) }
  if (ns !== 'evm') return { account }
  // An EVM request can name its signer in the parameters, so it is checked against the site's
  // connected accounts.
  const signer = resolveEvmSigner(method, params, evmAccounts, accounts)
  return 'error' in signer ? { account, refusal: signer.error } : signer
}

/** Gives the result of the connect method. */
function storeConnection({ origin, ns }: BrowserRequest, account: WalletAccount): unknown {
  switch (ns) {
    case 'evm':
      changeConnection(origin, { evmAccounts: [account.evmAddress] })
      // The page hears the event before the result of its connect call.
      browserPlugin.emit(origin, accountsChanged([account.evmAddress]))
      return siteAccounts([account.evmAddress])
    case 'solana':
      changeConnection(origin, { solanaAccount: account.solanaAddress })
      return { publicKey: account.solanaAddress }
    case 'near':
      changeConnection(origin, { nearAccount: account.nearAddress })
      return [siteNearAccount(account)]
  }
}

function browserAnswer(answer: SiteAnswer): DappAnswer {
  if (answer.is === 'result') return { result: answer.result }
  // A failure carries the same code as a rejection; the message tells them apart.
  return refusal(4001, answer.is === 'rejected' ? 'User rejected the request' : answer.message)
}
