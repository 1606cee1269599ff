import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { type SentLook, lookAtSent } from '#chains/evm/lookAtSent.ts'
import { isSettledOutcome } from '#chains/evm/pendingOutcome.ts'
import { isOpen, sentRecords } from '#chains/evm/sentLedger.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { pollWhileOpen } from './pollWhileOpen.ts'
import { shownSends } from './shownSends.ts'
import { usePendingRead } from './usePendingRead.ts'

const CLOCK_MS = 15_000

const readRecords = async () => ({ records: await sentRecords(), readAt: Date.now() })

export interface PendingSends {
  sends: readonly SentTxRecord[]
  /** What the last look found, by the id of the record. */
  looks: ReadonlyMap<string, SentLook>
  /** For telling how long ago something was. */
  now: number
}

/** Follows what an address has sent until each payment has ended. */
export function usePendingSends(from: string): PendingSends {
  const queries = useQueryClient()
  const { records = [], readAt = 0 } = usePendingRead(readRecords) ?? {}
  const [looks, setLooks] = useState<PendingSends['looks']>(new Map())
  const [clock, setNow] = useState(Date.now)
  const now = Math.max(clock, readAt)

  const sends = shownSends(records, from, now)
  const waiting = sends.filter(isOpen)
  const checkStatus = useLatestCallback(async () => {
    const networks = effectiveNetworks(useSettingsStore.getState())
    const found = new Map<string, SentLook>()
    for (const record of waiting) {
      const chain = networks.find(({ id }) => id === record.chainId)
      if (chain?.kind === 'evm') found.set(record.id, await lookAtSent(chain, record))
    }
    return found
  })
  // Whatever is new is looked for at once.
  const subject = waiting.map(({ id, attempts }) => `${id} ${attempts.length}`).join()
  useEffect(() => {
    if (subject === '') return undefined
    return pollWhileOpen(checkStatus, (found) => {
      setLooks((before) => new Map([...before, ...found]))
      setNow(Date.now())
      if ([...found.values()].some(({ state }) => isSettledOutcome(state))) refreshMoney(queries)
    })
  }, [subject, checkStatus, queries])

  const any = sends.length > 0
  useEffect(() => {
    if (!any) return undefined
    const timer = setInterval(() => {
      if (!document.hidden) setNow(Date.now())
    }, CLOCK_MS)
    return () => clearInterval(timer)
  }, [any])
  return { sends, looks, now }
}
