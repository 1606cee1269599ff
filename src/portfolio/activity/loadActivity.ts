import type { AccountSealer } from '#app/storage/sealedAccountStore.ts'
import { enabledNetworks, type NetworkSettings } from '#app/settings/networks.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { sentRecords } from '#chains/evm/sentLedger.ts'
import { isPaidBy, paymentsToShow } from '#chains/payments.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { HttpError } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { Search } from '#portfolio/balances/discoverEvmTokens.ts'
import { readPrivateArrivals } from '#portfolio/private/privateArrivals.ts'

import { explorerActivityRow, type ActivityRow } from './activityRow.ts'
import { getAptosActivity } from './explorers/aptosActivity.ts'
import { getBitcoinActivity } from './explorers/bitcoinActivity.ts'
import { getChainActivity, hasExplorerHistory, isListed } from './explorers/chainActivity.ts'
import type { ExplorerTx } from './explorers/explorerTx.ts'
import { getNearActivity } from './explorers/nearActivity.ts'
import { getStellarActivity } from './explorers/stellarActivity.ts'
import { getTonActivity } from './explorers/tonActivity.ts'
import { getTronActivity } from './explorers/tronActivity.ts'
import { getXrpActivity } from './explorers/xrpActivity.ts'
import { mergeActivity } from './mergeActivity.ts'
import { newestFirst } from './newestFirst.ts'
import { swapRecords } from './swapRecords.ts'

/** The EVM networks and Solana together give no more than so many of the newest, beside what came in and whom the account has paid. */
const NETWORK_ROWS = 40
const MOST_ROWS = 1000

interface Source {
  chainId: string
  read: (fetch?: Fetch) => Promise<ExplorerTx[]>
}

/** Those beside the EVM networks and Solana. */
const COINS: readonly {
  chainId: string
  address: (account: WalletAccount) => string
  read: (address: string, fetch?: Fetch) => Promise<ExplorerTx[]>
}[] = [
  { chainId: 'bitcoin', address: (account) => account.bitcoinAddress, read: getBitcoinActivity },
  { chainId: 'xrp', address: (account) => account.xrpAddress, read: getXrpActivity },
  { chainId: 'stellar', address: (account) => account.stellarAddress, read: getStellarActivity },
  { chainId: 'tron', address: (account) => account.tronAddress, read: getTronActivity },
  { chainId: 'ton', address: (account) => account.tonAddress, read: getTonActivity },
  { chainId: 'aptos', address: (account) => account.aptosAddress, read: getAptosActivity },
  { chainId: 'near', address: (account) => account.nearAddress, read: getNearActivity },
]

export interface ActivityOptions {
  /** What was known before: a source that doesn't answer now keeps its rows. */
  before?: readonly ActivityRow[] | undefined
  /** Gets the history as far as it is known, whenever sources have answered. All of it is waited for. */
  onProgress?: (rows: ActivityRow[]) => unknown
  /** Gets the chains whose explorers didn't answer: what happened there lately is unknown. */
  onSilent?: (chainIds: readonly string[]) => void
  fetch?: Fetch
}

type ActivitySettings = NetworkSettings & Pick<Search, 'etherscanApiKey'>

/** From this device's own records and from every explorer at once. */
export async function loadActivity(
  account: WalletAccount,
  settings: ActivitySettings,
  { before = [], onProgress, onSilent, fetch }: ActivityOptions = {},
): Promise<ActivityRow[]> {
  const networks = networkSources(account, settings, before.length === 0)
  const coins = coinSources(account)
  const told = new Map<Source, ActivityRow[]>()
  const silent: string[] = []
  const rowsOf = (sources: readonly Source[]) => sources.flatMap((source) => told.get(source) ?? [])
  const merged = () => withOwnRecords(account, [...newestOf(rowsOf(networks)), ...rowsOf(coins)])
  // Whoever has years of payments doesn't put them together anew for each of many answers that come at once.
  let last = Promise.resolve()
  let next: Promise<void> | undefined
  const tell = () => {
    next ??= last = last.then(async () => {
      next = undefined
      await onProgress?.(await merged())
    })
    return next
  }
  await Promise.all(
    [...networks, ...coins].map(async (source) => {
      const known = before.filter((row) => row.source === 'explorer' && row.chainId === source.chainId)
      const unanswered = (error: unknown) => {
        // Nobody has paid this account there yet.
        const isUnheardOf = error instanceof HttpError && error.status === 404
        if (!isUnheardOf) silent.push(source.chainId)
        return known
      }
      const rows = await source
        .read(fetch)
        .then((txs) => withEarlier(txs.map(explorerActivityRow), known), unanswered)
      told.set(source, rows)
      await tell()
    }),
  )
  onSilent?.(silent)
  return merged()
}

/** Explorers tell the newest alone, and after some trades that isn't the money they were made with. */
function withEarlier(rows: ActivityRow[], known: readonly ActivityRow[]): ActivityRow[] {
  const told = new Set(rows.map(({ hash }) => hash))
  const isEarlier = ({ hash, status }: ActivityRow) => status !== 'pending' && !told.has(hash)
  return rows.length === 0 ? rows : [...rows, ...known.filter(isEarlier)]
}

const newestOf = (rows: readonly ActivityRow[]) =>
  rows
    .toSorted(newestFirst)
    .filter(
      ({ kind, counterparty }, at) =>
        at < NETWORK_ROWS || kind === 'received' || (kind === 'sent' && counterparty),
    )
    .slice(0, MOST_ROWS)

/** Throws when an explorer doesn't answer. */
export async function getRecentActivity(
  addresses: readonly { readonly chain: ChainDescriptor; readonly address: string }[],
  fetch?: Fetch,
): Promise<ActivityRow[]> {
  const asked = addresses.filter(({ address }) => address)
  const told = await Promise.all(asked.map(({ chain, address }) => getChainActivity(chain, address, fetch)))
  return newestOf(told.flat().map(explorerActivityRow))
}

export async function withOwnRecords(
  account: WalletAccount,
  rows: readonly ActivityRow[],
  sealer: AccountSealer = keyring,
): Promise<ActivityRow[]> {
  const [swaps, payments, sent, arrivals] = await Promise.all([
    swapRecords(),
    paymentsToShow(),
    sentRecords(),
    readPrivateArrivals(sealer, account.id).catch(() => []),
  ])
  const owner = account.evmAddress.toLowerCase()
  const others = new Set(
    payments.flatMap(({ accountId, hash, end }) => (accountId === account.id ? [] : [end?.hash ?? hash])),
  )
  return mergeActivity({
    // A record names no account, but its payment does. A vault's trades are no payments.
    swaps: swaps.filter(({ hash, vaultOf = owner }) => !others.has(hash) && vaultOf === owner),
    payments: payments.filter((payment) => isPaidBy(payment, account) && payment.end?.is !== 'unsent'),
    sent,
    explorer: rows.filter(({ source }) => source === 'explorer'),
    arrivals,
  })
}

/** The networks on which only this device's own payments are known. `silent`: whose explorers don't answer. */
export function networksWithoutHistory(
  settings: NetworkSettings,
  silent: readonly string[] = [],
): ChainDescriptor[] {
  const isTold = (chain: ChainDescriptor) =>
    hasExplorerHistory(chain) && !(isListed(chain) && silent.includes(chain.id))
  return enabledNetworks(settings).filter((chain) => chain.kind === 'evm' && !chain.testnet && !isTold(chain))
}

function networkSources(
  { evmAddress, solanaAddress }: WalletAccount,
  settings: ActivitySettings,
  isFirst: boolean,
): Source[] {
  const { etherscanApiKey = '' } = settings
  const search = { etherscanApiKey, isFirst }
  return enabledNetworks(settings).flatMap((chain) => {
    const address = chain.kind === 'solana' ? solanaAddress : evmAddress
    const told = chain.kind === 'solana' || hasExplorerHistory(chain)
    if (!address || !told || chain.testnet) return []
    return [{ chainId: chain.id, read: (fetch) => getChainActivity(chain, address, fetch, search) }]
  })
}

function coinSources(account: WalletAccount): Source[] {
  return COINS.flatMap(({ chainId, address, read }) => {
    const own = address(account)
    return own ? [{ chainId, read: (fetch) => read(own, fetch) }] : []
  })
}
