import type { ChainDescriptor } from '#chains/core/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { pause } from '#lib/pause.ts'
import { discoverEvmTokens } from '#portfolio/balances/discoverEvmTokens.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'
import type { MajorTokens } from '#portfolio/market/majorTokens.ts'

import { askPrices, askTheRest } from './askMarkets.ts'
import { readDiscovered, readHoldings, type Held } from './readHoldings.ts'
import { isMajor, noFacts, rowsOf, type Markets } from './rowsOf.ts'
import type { Sources } from './sources.ts'
import { distinct, keyOf, tokenLists, type TokenLists } from './tokenLists.ts'

export interface NetworkLoad {
  rows: readonly PortfolioRow[]
  /** Why the network, or a part of what is on it, couldn't be read. */
  error?: string
}

export interface NetworkQuestion {
  privacyMode: boolean
  etherscanApiKey: string
  majors: Promise<MajorTokens>
  /** What the last load gave for this network: it stands in for what can't be read now. */
  lastRows: readonly PortfolioRow[]
  lastReadAt: number
  sources: Sources
  /** Gets the rows whenever more is known of them, first when the balances are there. */
  onProgress: (load: NetworkLoad) => void
}

/** What the account holds on one network. Never rejects. */
export async function loadNetworkRows(
  chain: ChainDescriptor,
  { evmAddress, solanaAddress }: Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>,
  { privacyMode, etherscanApiKey, majors, lastRows, lastReadAt, sources, onProgress }: NetworkQuestion,
): Promise<NetworkLoad> {
  const owner = chain.kind === 'solana' ? solanaAddress : evmAddress
  if (!owner) return { rows: [] }
  const lists = tokenLists(chain.id)
  const last = { rows: new Map(lastRows.map((row) => [keyOf(row.token), row])), readAt: lastReadAt }
  const lastTokens = lastRows.map(({ token }) => token)
  // Explorers forget and fail: what was held once is read until it is gone.
  const tokens = distinct([...lists.known, ...lastTokens])
  const reading = readHoldings(chain, owner, tokens, last, sources)
  const facts = noFacts()
  const draw = (held: readonly Held[], markets: Markets) => rowsOf(chain, held, facts, lists, last, markets)

  if (privacyMode) {
    const { held, ...rest } = await reading
    return { rows: draw(held.filter(isShown(lists)), 'unasked'), ...rest }
  }

  // Browsers open few connections to one place, and balances go first.
  const discovering = pause(0).then(() =>
    chain.kind === 'evm' ? discoverEvmTokens(chain, owner, { etherscanApiKey }, sources.explorer) : [],
  )
  /** The large coins have a feed of their own, and nothing is worth nothing at any price. */
  const priceOthers = (held: readonly Held[]) =>
    askPrices(
      chain,
      tokensIn(held).filter((token) => !isMajor(token, lists)),
      facts,
      sources,
    )
  // What was there last time is most likely there now.
  const pricing = priceOthers(lastRows)
  void majors.then((known) => (facts.majors = known))

  const { held: read, ...rest } = await reading
  const first = read.filter(isShown(lists))
  onProgress({ rows: draw(first, 'pending'), ...rest })
  await pricing
  await priceOthers(first)
  onProgress({ rows: draw(first, 'pending'), ...rest })

  const isRead = new Set(tokens.map(keyOf))
  const found = (await discovering).filter((token) => !isRead.has(keyOf(token)))
  const held = [...first, ...(await readDiscovered(chain, owner, found, sources)).filter(isShown(lists))]
  await priceOthers(held)
  await majors
  const unpriced = tokensIn(held).filter(({ symbol }) => !facts.majors.has(symbol.toUpperCase()))
  await askPrices(chain, unpriced, facts, sources)
  const markets = facts.asked.size > 0 && facts.prices.size === 0 ? 'silent' : 'answered'
  await askTheRest(chain, tokensIn(held), facts, lists, sources)
  return { rows: draw(held, markets), ...rest }
}

const tokensIn = (held: readonly Held[]) => held.filter(({ raw }) => raw > 0n).map(({ token }) => token)

function isShown({ known }: TokenLists): (held: Held) => boolean {
  const keepsItsPlace = new Set(known.filter(isShownEmpty).map(keyOf))
  return ({ token, raw }) => raw > 0n || keepsItsPlace.has(keyOf(token))
}

/** The coin and the dollar that everybody knows keep their place in the list without a balance. */
function isShownEmpty({ address, symbol }: PortfolioToken): boolean {
  return address === 'native' || symbol.toUpperCase() === 'USDC'
}
