import { skipToken, useQuery } from '@tanstack/react-query'

import { queryClient } from '#app/storage/queryClient.ts'
import { hdAccountNumber } from '#keyring/core/hdAccountNumber.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { type ShieldedSnapshot, ZAT_TEXT } from '#portfolio/core/splitPrivateHoldings.ts'

const MOST_HEIGHT = 9_999_999

const keyOf = (accountId = '-') => ['zcash-shielded', accountId]

/** Only a scan learns the shielded balance, so this reads the cache and fetches nothing. */
export function useZcashShieldedBalance(accountId: string | undefined): ShieldedSnapshot | undefined {
  return useQuery<ShieldedSnapshot>({ queryKey: keyOf(accountId), queryFn: skipToken, gcTime: Infinity }).data
}

/** Keeps the result of a scan, unless a later one is stored. */
export function setZcashShieldedBalance(accountId: string, snapshot: ShieldedSnapshot): void {
  const stored = queryClient.getQueryData<ShieldedSnapshot>(keyOf(accountId))
  if (stored && (snapshot.height - stored.height || snapshot.at - stored.at) < 0) return
  queryClient.setQueryData(keyOf(accountId), snapshot)
}

/** Takes the scans of other tabs. Returns its stop. */
export function listenZcashChannel(): () => void {
  if (typeof BroadcastChannel === 'undefined') return () => undefined
  const channel = new BroadcastChannel('zelvar-zcash')
  channel.addEventListener('message', ({ data }) => {
    const { type, height, at, ...texts } = asRecord(data)
    const [account, zat] = [asText(texts['account']), asText(texts['zat'])]
    if (type !== 'shielded-balance' || hdAccountNumber(account) === undefined || !ZAT_TEXT.test(zat)) return
    if (!isPositive(at) || !isPositive(height) || !Number.isInteger(height) || height > MOST_HEIGHT) return
    setZcashShieldedBalance(account, { zat, height, at: Math.min(at, Date.now()) })
  })
  return () => channel.close()
}

const isPositive = (value: unknown): value is number => Number.isFinite(value) && Number(value) > 0
