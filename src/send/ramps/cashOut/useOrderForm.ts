import type { CashClient, CurrencyType } from '@zkp2p/cash'
import { useEffect, useMemo, useState } from 'react'

import { useQuote } from '#app/ui/flow/useQuote.ts'
import { attempt } from '#lib/attempt.ts'

import { parseUsdc } from './core/figures.ts'
import { preferredCurrency, regionalPlatforms, regionOfTimeZone, selectedPlatform } from './core/platforms.ts'
import { askPeer } from './peerClient.ts'
import { loadPeerHandles, type PeerHandles, savePeerHandle } from './peerHandles.ts'
import type { NewOrder } from './peerOrders.ts'
import type { BaseFunds } from './peerReads.ts'

/** What the rate is asked for until there is an amount. */
const SAMPLE_AMOUNT = 100_000_000n
/** An order's fixed rate is held against the one on the screen. */
const RATE_LIFE_MS = 60_000

export type OrderForm = ReturnType<typeof useOrderForm>

export function useOrderForm(owner: string, client: CashClient, funds: BaseFunds | undefined) {
  const capabilities = useMemo(() => client.capabilities(), [client])
  const [region, setRegion] = useState(() =>
    regionOfTimeZone(attempt(() => Intl.DateTimeFormat().resolvedOptions().timeZone)),
  )
  const [chosen, choose] = useState<{ platform?: string; currency?: string }>({})
  const [handles, setHandles] = useState<PeerHandles>({})
  const [amountText, setAmountText] = useState('')
  useEffect(() => {
    // What was typed meanwhile goes first.
    loadPeerHandles(owner).then(
      (saved) => setHandles((typed) => ({ ...saved, ...typed })),
      () => undefined,
    )
  }, [owner])

  const platforms = regionalPlatforms(region, capabilities.platforms)
  const selected = selectedPlatform(platforms, chosen.platform)
  const platform = selected?.platform ?? ''
  const currency =
    (platform === chosen.platform && chosen.currency) || preferredCurrency(region, selected?.currencies ?? [])
  const handle = handles[platform] ?? ''
  const amount = parseUsdc(amountText)
  const { min } = capabilities.amount
  const belowMin = amount !== undefined && amount < min
  const short = amount !== undefined && funds !== undefined && funds.usdc < amount

  const isPriced = amount !== undefined && !belowMin
  const estimate = useQuote(
    currency
      ? { amount: isPriced ? amount : SAMPLE_AMOUNT, currency: currency as CurrencyType, platform }
      : undefined,
    (input) => askPeer(client.estimate(input, { includeEta: false })),
    { debounceMs: 350, lifeMs: RATE_LIFE_MS },
  )
  // Only with the rate of this very input: the last one stays in sight, but may be another currency's.
  const order: NewOrder | undefined =
    isPriced && !short && estimate.quote && handle.trim().length >= 2
      ? { amount, platform, currency, handle: handle.trim(), marketRate: estimate.quote.rate }
      : undefined
  return {
    region,
    platforms,
    selected,
    currency,
    handle,
    amountText,
    amount,
    min,
    belowMin,
    short,
    estimate,
    order,
    setRegion,
    setAmountText,
    setPlatform: (id: string) => choose({ platform: id }),
    setCurrency: (code: string) => choose({ platform, currency: code }),
    setHandle: (text: string) => setHandles({ ...handles, [platform]: text }),
    posted: (posted: NewOrder) => {
      setAmountText('')
      // The order stands without it; the handle is typed again next time.
      savePeerHandle(owner, posted.platform, posted.handle).catch(() => undefined)
    },
  }
}
