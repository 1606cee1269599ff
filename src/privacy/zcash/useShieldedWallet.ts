import { useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { nativeZcashAccountOf, setNativeZcashAccount } from '#app/session/platform/nativeZcash.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { setZcashShieldedBalance } from '#portfolio/private/zcashShieldedBalance.ts'

import { shieldedT as t } from './texts.ts'
import { type NativeFailure, type NativeReply, type ShieldedSummary, zcashNative } from './zcashNative.ts'

export type ShieldedWallet = ReturnType<typeof useShieldedWallet>

/** The engine's account behind one of the wallet's: linked, kept in sync, and its balance told to the other screens. */
export function useShieldedWallet({ id }: WalletAccount) {
  const [engineId, setEngineId] = useState(() => nativeZcashAccountOf(id))
  const [needsUpgrade, setNeedsUpgrade] = useState(false)
  const [summary, setSummary] = useState<ShieldedSummary>()
  const [address, setAddress] = useState('')
  const [isSyncing, setIsSyncing] = useState(false)
  const [syncError, setSyncError] = useState<string>()

  const link = (account: string) => {
    // The store has no way to forget one; an empty text reads as none.
    setNativeZcashAccount(id, account)
    setSummary(undefined)
    setAddress('')
    setEngineId(account || null)
  }
  /** Whether the code leads to another page, which says what to do. */
  const leadsAway = (reply: NativeReply): boolean => {
    if (reply.ok) return false
    if (reply.code === 'seed_required') setNeedsUpgrade(true)
    else if (reply.code === 'unknown_account') link('')
    else return false
    return true
  }

  const load = async (account: string, isScanned: boolean) => {
    const reply = await zcashNative.summary(account)
    if (!reply.ok) return void leadsAway(reply)
    const found = reply.summary
    setSummary(found)
    if (isScanned && found.ready && found.scanned > 0)
      setZcashShieldedBalance(id, { zat: String(found.ironwood), height: found.scanned, at: Date.now() })
  }
  const sync = useLatestCallback(async () => {
    if (!engineId) return
    setIsSyncing(true)
    setSyncError(undefined)
    const reply = await zcashNative.sync()
    setIsSyncing(false)
    if (!reply.ok && !leadsAway(reply)) setSyncError(failureText(reply, t('zs.err.sync')))
    await load(engineId, reply.ok)
  })
  const open = useLatestCallback(async (account: string) => {
    void load(account, false)
    void sync()
    const reply = await zcashNative.address(account)
    if (reply.ok) setAddress(reply.address)
  })
  useEffect(() => {
    if (engineId && !needsUpgrade) void open(engineId)
  }, [engineId, needsUpgrade, open])

  return {
    engineId,
    needsUpgrade,
    summary,
    address,
    isSyncing,
    syncError,
    sync,
    link,
    leadsAway,
    upgraded: () => setNeedsUpgrade(false),
  }
}

/** The engine's words are quoted as such. */
export function failureText({ answered, error }: NativeFailure, fallback: string): string {
  if (!answered) return t('zs.err.noAnswer')
  return error ? humanizeError(new ServiceRefusal('Zcash', error), fallback) : fallback
}
