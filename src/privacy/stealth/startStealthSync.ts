import { accountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { toast } from '#app/ui/toast.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { hasMailIdentity, mailSettings } from '#messaging/identity/mailSettings.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { afterMailPass } from '#messaging/mailLoop.ts'
import type { PrivateArrival } from '#portfolio/private/privateArrivals.ts'
import { tokenSearchDueSince } from '#portfolio/searchTokensAnew.ts'

import { lookAtPayments } from './lookAtPayments.ts'
import type { StealthAccount } from './StealthAccount.ts'
import { syncStealth } from './syncStealth.ts'
import { stealthT as t } from './texts.ts'

const STEALTH_SYNC_MS = 30_000
/** A payment follows its announcement within seconds, and a payer who was interrupted may finish it later. */
const AWAITED_MS = 5 * 60_000
const LOOK_EVERY_MS = 10 * 60_000

/**
 * Looks for private payments on the mail loop's ticks, so that they are found before anybody opens their screen: for each
 * account whose mail is read.
 */
export function startStealthSync(): () => void {
  const looks = new Map<string, () => void>()
  return afterMailPass((account) => {
    // Without a published identity nobody can pay it.
    if (!hasMailIdentity(account.accountId)) return
    const look = looks.get(account.accountId) ?? lookFor(account)
    looks.set(account.accountId, look)
    look()
  })
}

function lookFor(account: StealthAccount): () => void {
  let startedAt = 0
  let foundAt = -Infinity
  let lookedAt = -Infinity
  const look = async () => {
    const found = await syncStealth(account)
    if (found.length > 0) {
      foundAt = Date.now()
      announceMailActivity()
    }
    const now = Date.now()
    // Also after something was moved.
    const isDue = lookedAt < Math.max(now - LOOK_EVERY_MS, tokenSearchDueSince())
    if (!isDue && now - foundAt > AWAITED_MS) return
    lookedAt = now
    const { arrived } = await lookAtPayments(account)
    if (arrived.length > 0 && mailSettings().notify) toast(newsOf(account, arrived), 'positive')
  }
  return () => {
    if (Date.now() - startedAt <= STEALTH_SYNC_MS) return
    startedAt = Date.now()
    // The next tick tries again.
    look().catch(() => undefined)
  }
}

function newsOf({ accountId }: StealthAccount, [first, ...others]: readonly PrivateArrival[]): string {
  const { account: open, accounts } = useWalletStore.getState()
  const other = open?.id !== accountId && accounts.find(({ id }) => id === accountId)
  if (other) return t('arrived.for', { name: accountName(other) })
  return first && others.length === 0
    ? t('arrived.one', { amount: formatCoinAmount(first.amount), symbol: first.symbol })
    : t('arrived.other', { count: others.length + 1 })
}
