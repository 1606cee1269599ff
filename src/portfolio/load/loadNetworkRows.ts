import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { pause } from '#lib/pause.ts'
import { discoverEvmTokens, NotCovered } from '#portfolio/balances/discoverEvmTokens.ts'
import type { ChainError, PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'
import type { MajorTokens } from '#portfolio/market/majorTokens.ts'

import { askMarkets } from './askMarkets.ts'
import { readDiscovered, readHoldings, someUnread, type Held, type Unread } from './readHoldings.ts'
import { isMajor, noFacts, rowsOf, type Markets } from './rowsOf.ts'
import type { Sources } from './sources.ts'
import { distinct, keyOf, tokenLists, type TokenLists } from './tokenLists.ts'

export interface NetworkLoad extends Unread, Pick<ChainError, 'name'> {
  rows: () => readonly PortfolioRow[]
  /**
   * How the search for unlisted tokens ended, if there was one. `'lost'`: an explorer found some that no node could read, or
   * one that was held is gone, which one wrong answer can cause. `'uncovered'`: no explorer tells about the network.
   */
  search?: 'done' | 'refused' | 'lost' | 'uncovered'
}

export interface NetworkQuestion {
  privacyMode: boolean
  etherscanApiKey: string
  majors: Promise<MajorTokens>
  alsoTokens: readonly PortfolioToken[]
  /** Also looks for tokens that are neither listed nor known from the last load; the first time for all that there ever were. */
  search: 'first' | 'again' | false
  /** What the last load gave for this network: it stands in for what can't be read now. */
  lastRows: readonly PortfolioRow[]
  lastReadAt: number
  /** Whether it read every balance: what it didn't show is not there. */
  lastIsWhole: boolean
  sources: Sources
  /** Called when the balances are there, while markets and explorers are still asked. */
  onRead: (load: NetworkLoad) => void
}

/** Never rejects. */
export async function loadNetworkRows(
  chain: ChainDescriptor,
  { evmAddress, solanaAddress }: Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>,
  {
    privacyMode,
    etherscanApiKey,
    majors,
    alsoTokens,
    search,
    lastRows,
    lastReadAt,
    lastIsWhole,
    sources,
    onRead,
  }: NetworkQuestion,
): Promise<NetworkLoad> {
  const owner = chain.kind === 'solana' ? solanaAddress : evmAddress
  if (!owner) return { rows: () => [] }
  const lists = tokenLists(chain)
  const last = {
    rows: new Map(lastRows.map((row) => [keyOf(row.token), row])),
    readAt: lastReadAt,
    isWhole: lastIsWhole,
  }
  // Explorers forget and fail: what was held once is read until it is gone.
  const tokens = distinct([...lists.known, ...alsoTokens, ...lastRows.map(({ token }) => token)])
  const reading = readHoldings(chain, owner, tokens, last, sources)
  const facts = noFacts(lists)
  let held: readonly Held[] = []
  const draw = (markets: Markets) => () => rowsOf(chain, held, facts, last, markets)
  const add = (more: readonly Held[]) => (held = [...held, ...more.filter(isShown(lists))])

  if (privacyMode) {
    const { held: read, ...rest } = await reading
    add(read)
    return { rows: draw('private'), ...rest }
  }

  // Browsers open few connections to one place, and balances go first.
  const searching =
    search && chain.kind === 'evm'
      ? pause(0)
          .then(() => {
            const isFirst = search === 'first'
            return discoverEvmTokens(chain, owner, { etherscanApiKey, isFirst }, sources.explorer)
          })
          .catch((error: unknown) => (error instanceof NotCovered ? 'uncovered' : 'refused'))
      : undefined
  const askOthers = (some: readonly Held[]) =>
    askMarkets(
      chain,
      tokensIn(some).filter((token) => !isMajor(token, lists)),
      facts,
      sources,
    )
  // What was there last time is most likely there now.
  const asking = askOthers(lastRows)
  void majors.then((known) => (facts.majors = known))

  const { held: read, ...rest } = await reading
  add(read)
  onRead({ rows: draw('asking'), ...rest })
  const askingMore = askOthers(held)
  const isRead = new Set(tokens.map(keyOf))
  const told = await searching
  const found = Array.isArray(told) ? told.filter((token) => !isRead.has(keyOf(token))) : []
  const unlisted = await readDiscovered(chain, owner, found, sources)
  add(unlisted.held)
  await Promise.all([asking, askingMore, askOthers(held), majors])
  const unpriced = tokensIn(held).filter(({ symbol }) => !facts.majors.has(symbol.toUpperCase()))
  await askMarkets(chain, unpriced, facts, sources)
  const isHeld = new Set([...lists.known, ...held.map(({ token }) => token)].map(keyOf))
  const isLost = unlisted.isMissed || lastRows.some(({ token }) => !isHeld.has(keyOf(token)))
  return {
    rows: draw('asked'),
    ...rest,
    ...(unlisted.isMissed && someUnread(chain)),
    ...(typeof told === 'string'
      ? { search: told }
      : isLost
        ? { search: 'lost' }
        : told && { search: 'done' }),
  }
}

/** Nothing is worth nothing at any price. */
const tokensIn = (held: readonly Held[]) => held.filter(({ raw }) => raw > 0n).map(({ token }) => token)

function isShown({ known }: TokenLists): (held: Held) => boolean {
  const keepsItsPlace = new Set(known.filter(isShownEmpty).map(keyOf))
  return ({ token, raw }) => raw > 0n || keepsItsPlace.has(keyOf(token))
}

/** The coin and the dollar that everybody knows keep their place in the list without a balance. */
function isShownEmpty({ address, symbol }: PortfolioToken): boolean {
  return address === 'native' || symbol.toUpperCase() === 'USDC'
}
