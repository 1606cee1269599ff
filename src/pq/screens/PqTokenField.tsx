import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { CoinButton } from '#app/ui/CoinButton.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { isUserError } from '#lib/UserError.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { TrustBadge } from '#portfolio/picker/TrustBadge.tsx'
import { useTokenSearch } from '#portfolio/search/useTokenSearch.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { usePqT } from '#pq/texts.ts'

import type { PqToken } from './readPqTokens.ts'
import { sumOf } from './sums.ts'

/** An account on one network, as far as its coins go. */
export interface PqHolder {
  readonly account: WalletAccount
  readonly chain: ChainDescriptor
  /** The network's own. */
  readonly coin: PortfolioToken
  /** What it has of it. */
  readonly coinRaw: bigint | undefined
  /** What it has, beside the network's own coin. */
  readonly tokens: readonly PqToken[]
  /** The network didn't tell of them. */
  readonly isMissingTokens: boolean
  readonly isTokenAddress: (text: string) => boolean
  /** Any token, as the network names it. Rejects for an address that is none. */
  readonly readToken: (address: string) => Promise<PqToken>
}

interface PqTokenFieldProps {
  label: string
  view: PqHolder
  value: PortfolioToken | undefined
  onChange: (token: PqToken) => void
}

/** Any coin on the account's network: what it holds, what the wallet knows, and what a search or an address finds. */
export function PqTokenField(props: PqTokenFieldProps) {
  const t = usePqT()
  const [open, setOpen] = useState(false)
  const { label, value } = props
  return (
    <>
      <CoinButton
        label={label}
        mark={value && <TokenMark {...value} />}
        symbol={value?.symbol ?? t('pick.choose')}
        onClick={() => setOpen(true)}
      />
      {open && <TokenSheet {...props} onClose={() => setOpen(false)} />}
    </>
  )
}

function TokenSheet({ label, view, onChange, onClose }: PqTokenFieldProps & { onClose: () => void }) {
  const t = usePqT()
  const { account, chain, coin, isTokenAddress, readToken } = view
  const net = chain.id
  const [text, setText] = useState('')
  const address = text.trim()
  const named = useQuery({
    queryKey: ['pq-token', net, account.id, address],
    queryFn: () => readToken(address),
    enabled: isTokenAddress(address),
    retry: false,
  })
  const search = useTokenSearch(text, account.id, [], net)
  const found = (search?.results ?? []).filter(({ chainId }) => chainId === net)
  const options: readonly PortfolioToken[] = isTokenAddress(address)
    ? named.data
      ? [named.data]
      : []
    : search
      ? found
      : tokensForChain(net)
  const [isReading, setIsReading] = useState(false)
  const [problem, setProblem] = useState<string>()
  const pick = async ({ address: token }: PortfolioToken) => {
    if (token === 'native') onChange({ ...coin, raw: 0n })
    else {
      // Markets can be wrong about decimals, which scale the amount: read them from the chain.
      setIsReading(true)
      setProblem(undefined)
      const read = await readToken(token).catch((error: unknown) => setProblem(humanizeError(error)))
      setIsReading(false)
      if (!read) return
      onChange(read)
    }
    onClose()
  }
  const isSearching = isReading || (isTokenAddress(address) ? named.isFetching : search && !search.results)
  const why = problem ?? (isUserError(named.error) ? named.error.message : undefined)
  const held = (token: PortfolioToken) =>
    view.tokens.find((one) => one.address.toLowerCase() === token.address.toLowerCase())
  return (
    <BottomSheet title={label} className="z-sheet--picker" onClose={onClose}>
      <SearchField label={t('pick.search')} value={text} onChange={setText} autoFocus />
      <div className="z-picker">
        {options.length > 0 && (
          <Rows>
            {options.map((token) => {
              const own = held(token)
              return (
                <Row
                  key={token.address}
                  mark={<TokenMark {...token} />}
                  name={token.symbol}
                  note={<TrustBadge chainId={token.chainId} address={token.address} />}
                  value={own && sumOf(own.raw, own)}
                  onClick={() => void pick(token)}
                />
              )
            })}
          </Rows>
        )}
        <p className="z-note" role="status">
          {isSearching ? t('pick.searching') : (why ?? (options.length === 0 && t('pick.none')))}
        </p>
      </div>
    </BottomSheet>
  )
}
