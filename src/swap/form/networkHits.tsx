import { openAlgorandPanel } from '#app/session/algorandRequest.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useQuote } from '#app/ui/flow/useQuote.ts'
import { Row } from '#app/ui/Row.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { findStarknetTokens } from '#chains/starknet/starknetTokenLookup.ts'
import { canSwapWithin } from '#config/deployment/canSwapWithin.ts'
import { isStrk, isVerifiedStarknetToken, type StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { usePickerT } from '#portfolio/picker/texts.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { openTokenDetail } from '#portfolio/useTokenDetailStore.ts'

import { intentsCoinHits, STRK } from './intentsCoins.ts'
import type { SwapToken } from './swapPair.ts'
import { useSwapT } from './texts.ts'

interface NetworkHit {
  readonly network: 'Algorand' | 'Starknet'
  readonly symbol: string
  readonly address: string
  readonly isVerified: boolean
  readonly logo?: string | undefined
  readonly open: () => void
}

const ALGORAND: NetworkHit = {
  network: 'Algorand',
  symbol: 'ALGO',
  address: 'native',
  isVerified: true,
  open: () => openAlgorandPanel({ view: 'swap' }),
}
const ALGORAND_TERMS = ['algorand', 'asa', 'pera']
const MOST_ON_STARKNET = 2

export function useNetworkHits(search: string): NetworkHit[] {
  const text = search.trim().toLowerCase()
  const asksStarknet = text.length > 1 && canSwapWithin('starknet')
  const { quote: found = [] } = useQuote(asksStarknet ? text : undefined, findStarknetTokens, {
    debounceMs: 300,
  })
  const hasStrkHit = intentsCoinHits(text).includes(STRK)
  const starknet = found
    .filter(({ address }) => !(hasStrkHit && isStrk(address)))
    .toSorted(
      (a, b) =>
        Number(isVerifiedStarknetToken(b)) - Number(isVerifiedStarknetToken(a)) ||
        (b.dailyVolumeUsd ?? 0) - (a.dailyVolumeUsd ?? 0),
    )
    .slice(0, MOST_ON_STARKNET)
    .map(starknetHit)
  const isAlgorand =
    canSwapWithin('algorand') && text.length >= 3 && ALGORAND_TERMS.some((term) => term.startsWith(text))
  return isAlgorand ? [...starknet, ALGORAND] : starknet
}

function starknetHit(token: StarknetToken): NetworkHit {
  const { symbol, address } = token
  const isVerified = isVerifiedStarknetToken(token)
  const open = () => openTokenDetail(address, { buy: true })
  return { network: 'Starknet', symbol, address, isVerified, logo: isVerified ? token.logo : undefined, open }
}

interface PrivacyCoin {
  readonly id: string
  readonly symbol: string
  readonly name: string
  readonly terms: readonly string[]
}

const PRIVACY_COIN_HITS: readonly PrivacyCoin[] = [
  { id: 'xmr', symbol: 'XMR', name: 'Monero', terms: ['monero', 'xmr', 'private', 'privacy'] },
  { id: 'zec', symbol: 'ZEC', name: 'Zcash', terms: ['zcash', 'zec', 'private', 'privacy'] },
]

/** Through a private transfer, which takes the present coin along. */
export function usePrivacyCoinHits(search: string, { chainId, address }: SwapToken) {
  const { has, open } = usePanels()
  const text = search.trim().toLowerCase()
  if (text.length < 2 || !has('privacy')) return []
  return PRIVACY_COIN_HITS.filter(({ terms }) => terms.some((term) => term.startsWith(text))).map((coin) => ({
    ...coin,
    open: () => open('privacy', { initialOutputId: coin.id, initialFrom: { chainId, address } }),
  }))
}

export function PrivacyCoinRow({ symbol, name, open }: ReturnType<typeof usePrivacyCoinHits>[number]) {
  const t = useSwapT()
  return (
    <Row
      mark={<TokenIcon symbol={symbol} />}
      name={symbol}
      note={t('search.privacyCoin', { name })}
      go
      onClick={open}
    />
  )
}

export function NetworkHitRow({ network, symbol, address, isVerified, logo, open }: NetworkHit) {
  const t = useSwapT()
  const pickerT = usePickerT()
  return (
    <Row
      mark={<TokenMark symbol={symbol} chainId={network.toLowerCase()} address={address} imageUrl={logo} />}
      name={symbol}
      note={`${t('search.onItsNetwork', { network })} · ${pickerT(isVerified ? 'trust.verified' : 'trust.unverified')}`}
      go
      onClick={open}
    />
  )
}
