import { getTransactionCount } from 'viem/actions'

import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { portfolioKeys } from '#config/storageKeys/portfolio.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Answer } from '#lib/answer.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { homeFacts } from '#portfolio/core/homeFacts.ts'
import { splitPrivateHoldings } from '#portfolio/core/splitPrivateHoldings.ts'
import { unreadHoldings } from '#portfolio/core/unreadHoldings.ts'
import { loadExternalHoldings } from '#portfolio/external/loadExternalHoldings.ts'
import { portfolioQuery } from '#portfolio/usePortfolio.ts'

/** An account that stayed empty may stand before one with money. */
const AHEAD = 2
/** Read with the account's own keys, which the key ring has only once it is added. */
const BY_KEY = ['Monero', 'Quantus']
/** Reading an account takes hundreds of requests, and some network may be silent for weeks. */
const ASK_AGAIN_MS = 24 * 3_600_000

/** The wallet's next accounts, up to one that was used before. Empty without such a one, or once the offer was answered. */
export async function findNextAccounts(walletId: string): Promise<readonly WalletAccount[]> {
  const next = await keyring.nextAccounts(walletId, AHEAD)
  for (const [at, account] of next.entries()) {
    const known = attempt(() => localStorage.getItem(keyOf(account))) ?? ''
    if (known === 'settled' || Date.now() - Number(known) < ASK_AGAIN_MS) continue
    const isUsed = known === 'used' ? 'yes' : await wasUsed(account)
    note(account, { yes: 'used', no: 'settled', unknown: String(Date.now()) }[isUsed])
    if (isUsed === 'yes') return next.slice(0, at + 1)
  }
  return []
}

/** Whatever the answer was, the account isn't offered again. */
export const settleNextAccount = (account: WalletAccount): void => note(account, 'settled')

const keyOf = ({ id }: WalletAccount) => portfolioKeys.nextAccount + id
const note = (account: WalletAccount, state: string) =>
  attempt(() => localStorage.setItem(keyOf(account), state))

async function wasUsed(account: WalletAccount): Promise<Answer> {
  const settings = useSettingsStore.getState()
  const { moneroLws, privacyMode } = settings
  const portfolio = await queryClient.fetchQuery(portfolioQuery(account))
  if (homeFacts(portfolio).holds === 'yes') return 'yes'
  // Whoever has sent something may have all of it in deposits.
  const counts = await Promise.all(
    enabledNetworks(settings)
      .filter(({ kind }) => kind === 'evm')
      .map((chain) =>
        getTransactionCount(evmClient(chain), { address: account.evmAddress as Hex }).catch(() => 0),
      ),
  )
  if (counts.some((count) => count > 0)) return 'yes'
  const others = privacyMode ? [] : await loadExternalHoldings({ account, keyring, moneroLws })
  return homeFacts(portfolio, {
    ...splitPrivateHoldings(others, undefined, 0),
    loading: false,
    unread: unreadHoldings(others, Date.now()).filter((name) => !BY_KEY.includes(name)),
    unreadPrivate: [],
  }).holds
}
