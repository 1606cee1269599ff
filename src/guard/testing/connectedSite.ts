import { useWalletStore } from '#app/session/useWalletStore.ts'
import { forgetPaymentsOf } from '#chains/payments.ts'
import { chainById } from '#core/chains/chains.ts'
import { type Transport, grantKeyOf } from '#guard/permissions/core/siteGrant.ts'
import { answerRequest, confirmRequest } from '#guard/permissions/resolutions.ts'
import {
  type ConnectChoice,
  dropSpend,
  grantSite,
  spentBy,
  useSitePermissionsStore,
} from '#guard/permissions/sitePermissions.ts'
import type { SiteAnswer, SiteCall } from '#guard/pipeline/siteCall.ts'
import {
  approveSiteCall,
  dismissNotice,
  submitSiteCall,
  withdrawSiteCalls,
} from '#guard/pipeline/sitePipeline.ts'
import { type DappRequest, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

const USED_METHODS = [
  'confirmPassword',
  'signEvmTransaction',
  'signPersonalMessage',
  'signTypedData',
  'signSolanaMessage',
  'signNearTx',
  'signNearMessage',
  'nearPqPublicKey',
] as const

export async function openTestWallet() {
  const fake = await fakeKeyring()
  for (const method of USED_METHODS) Object.assign(keyring, { [method]: fake[method] })
  const accounts = (await testContext()).accounts()
  const [account, other] = accounts
  if (!account || !other) throw new Error('The test wallet needs two accounts.')
  useWalletStore.setState({ status: 'unlocked', accounts, account })
  withdrawSiteCalls(() => true)
  dismissNotice()
  for (const { id } of accounts) await forgetPaymentsOf(id)
  return { account, other }
}

export const SHOP = 'https://shop.example'

/** It has spent nothing of its $200 a day. */
export function connectedSite(
  terms: Partial<ConnectChoice> = {},
  origin = SHOP,
  transport: Transport = 'app',
) {
  const grantKey = grantKeyOf(transport, origin)
  const { account } = useWalletStore.getState()
  grantSite(
    { key: grantKey, transport, origin },
    { level: 'trade', dailyCapUsd: 200, allowApprovals: false, onlyChain: undefined, ...terms },
  )
  for (const spend of useSitePermissionsStore.getState().spends) if (spend.site === origin) dropSpend(spend)

  /** The method's prefix names its family. */
  async function ask(method: string, params: unknown, more: Partial<SiteCall> = {}) {
    const answers: SiteAnswer[] = []
    const id = more.id ?? crypto.randomUUID()
    await submitSiteCall({
      id,
      transport,
      origin,
      originVerified: transport !== 'wc',
      grantKey,
      family: (['solana', 'near'] as const).find((one) => method.startsWith(`${one}_`)) ?? 'evm',
      method,
      params,
      chain: chainById('base'),
      account: account ?? undefined,
      deliver: (answer) => void answers.push(answer),
      ...more,
    })
    const entry = () => useSiteQueue.getState().queue.find((one) => one.id === id)
    const { site } = entry() ?? {}
    return {
      id,
      answers,
      /** Missing when the door refused the request. */
      entry: entry() as DappRequest,
      /** As the password field does. */
      confirm: (changes: Parameters<typeof answerRequest>[1] = {}) => {
        answerRequest(id, changes)
        if (site) confirmRequest(id, site)
      },
      approve: async (dangersAcknowledged = false) => {
        await approveSiteCall(id, dangersAcknowledged)
        return answers.at(-1)
      },
    }
  }

  return { grantKey, ask, spent: () => spentBy({ origin }) }
}
