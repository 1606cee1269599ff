import { useMemo, useState, type CSSProperties } from 'react'

import { chainById } from '#core/chains/chains.ts'
import { isSilent } from '#lib/http/serviceFetch.ts'

import { chainColor } from './chainColors.ts'
import { coinArt, type CoinArt } from './coinArt.tsx'
import { CoinDisc, sizeStyle } from './CoinDisc.tsx'
import { isCoin, tokenImageCandidates, type TokenPicture } from './tokenImageCandidates.ts'

/**
 * Well-known coins are drawn; for others the picture stores are asked one after the other, and letters stand there
 * meanwhile. Without a `size` it takes that of the row's marks.
 */
export function TokenIcon({ size, ...token }: TokenPicture & { size?: number | undefined }) {
  const art = artOf(token)
  if (art) return <CoinDisc art={art} size={size} />
  const { symbol, chainId, address, imageUrl } = token
  // A new key starts again at the first picture.
  return <Pictured key={[symbol, chainId, address, imageUrl].join()} {...token} size={size} />
}

/** Only a network's own coin or a verified token is drawn: any token can call itself ETH. */
function artOf({ symbol, chainId, address, imageUrl, trust }: TokenPicture): CoinArt | undefined {
  const coin = symbol.toUpperCase()
  if (trust === 'verified' && Object.hasOwn(coinArt, coin)) return coinArt[coin as keyof typeof coinArt]
  if (imageUrl || !isCoin(address) || !Object.hasOwn(coinArt, coin)) return undefined
  const own = !chainId || HOMES[coin] === chainId || chainById(chainId)?.gasToken.symbol === coin
  return own ? coinArt[coin as keyof typeof coinArt] : undefined
}

/** Networks outside the registry that such a coin belongs to. */
const HOMES: Readonly<Record<string, string>> = {
  ZEC: 'zcash',
  XMR: 'monero',
  BTC: 'bitcoin',
  NEAR: 'near',
  QTC: 'quantus',
  STRK: 'starknet',
  ALGO: 'algorand',
}

/** A row that comes back into sight shows its picture at once. */
const loadedBefore = new Set<string>()

function Pictured({ size, ...token }: TokenPicture & { size: number | undefined }) {
  const { symbol, chainId, address, imageUrl, trust } = token
  const pictures = useMemo(() => {
    const all = tokenImageCandidates({ symbol, chainId, address, imageUrl, trust })
    // In privacy mode only what the app itself carries is loaded. "//" would begin another host.
    return isSilent('image') ? all.filter((url) => /^\/\w/.test(url)) : all
  }, [symbol, chainId, address, imageUrl, trust])
  const [at, setAt] = useState(0)
  const picture = pictures[at]
  const letters = [...symbol].slice(0, isCoin(address) ? 5 : 3)
  const [loaded, setLoaded] = useState(picture !== undefined && loadedBefore.has(picture))
  return (
    <span
      className={`z-mark z-coin z-coin--text ${picture ? '' : 'z-coin--alone'}`}
      style={
        {
          ...sizeStyle(size),
          '--coin': chainColor(chainId),
          '--letters': Math.max(3, letters.length),
        } as CSSProperties
      }
    >
      <span aria-hidden="true">{letters.join('')}</span>
      {picture && (
        <img
          key={picture}
          src={picture}
          alt={symbol}
          loading="lazy"
          decoding="async"
          referrerPolicy="no-referrer"
          className={loaded ? 'is-there' : undefined}
          onLoad={() => {
            loadedBefore.add(picture)
            setLoaded(true)
          }}
          onError={() => setAt(at + 1)}
        />
      )}
    </span>
  )
}
