// The Bitcoin vault as an end of transfers. Each of its keys signs once, so every transfer gets an address of its own, for
// its delivery or its refund, and no other payment may go there.

import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import { UserError } from '#lib/UserError.ts'
import { type FundedCoin, fundedVaultCoins } from '#pq/bitcoin/chain/fundedVaultCoins.ts'
import { pqbtcDataSource } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { scanPqbtcVault } from '#pq/bitcoin/chain/scanPqbtcVault.ts'
import { maxSendable } from '#pq/bitcoin/spend/spendForm.ts'
import { suggestedFeeRate } from '#pq/bitcoin/spend/suggestedFeeRate.ts'
import type { CurrentLevel } from '#pq/bitcoin/spend/vaultLevels.ts'

import { heldVaultAddresses, type PqTransferRecord } from './core/pqTransferRecord.ts'
import type { PqTransferLedger } from './pqTransferLedger.ts'
import type { PqTransferEndpoint } from './core/PqTransferEndpoint.ts'
import { transferT as t } from './texts.ts'

export interface PqTransferBitcoin {
  readonly vault: PqbtcVaultView
  readonly level: CurrentLevel
  /** Where the next transfer would arrive. */
  readonly receive: PqbtcKeyView | undefined
  /** The most that one transfer can send: a vault pays with one coin, which also bears the fee. */
  readonly sendableSats: bigint
}

/** Beyond what the vault's own screen hands out next, and within what a restore from the phrase looks at. */
const WINDOW = { from: 8, to: 19 }

export async function scanPqTransferBitcoin(
  handle: PqbtcVaultHandle,
  level: CurrentLevel,
  records: readonly PqTransferRecord[],
): Promise<PqTransferBitcoin> {
  const source = pqbtcDataSource('mainnet')
  const vault = await scanPqbtcVault(handle, 'mainnet', source)
  const [largest] = fundedVaultCoins(vault)
  const sendableSats = largest ? sendableOf(largest, suggestedFeeRate(await source.feeRate())) : 0n
  return { vault, level, receive: freeVaultKeyFor(vault, level, records), sendableSats }
}

export const bitcoinEndpoint = (
  { receive, sendableSats }: PqTransferBitcoin,
  assets: readonly { readonly id: string }[],
): PqTransferEndpoint => ({
  address: receive?.address ?? '',
  balances: Object.fromEntries(assets.map(({ id }) => [id, sendableSats])),
  block: receive ? null : 'unreachable',
})

/** The deposit's address isn't known yet, so it counts as the longest. */
const sendableOf = ({ key: { level }, coin }: FundedCoin, feeRate: number): bigint =>
  maxSendable({ network: 'mainnet', level, coinSats: BigInt(coin.value), to: '', feeRate })

function freeVaultKeyFor(
  { keys, next }: Pick<PqbtcVaultView, 'keys' | 'next'>,
  level: CurrentLevel,
  records: readonly PqTransferRecord[],
): PqbtcKeyView | undefined {
  const held = heldVaultAddresses(records, Date.now())
  return keys.find(
    (key) =>
      key.level === level &&
      key.index >= next[level] + WINDOW.from &&
      key.index <= next[level] + WINDOW.to &&
      key.state === 'fresh' &&
      !key.reserved &&
      !key.hasHistory &&
      !held.has(key.address),
  )
}

/** Takes an address for one transfer. Its order has to be stored before anybody else asks. */
export async function reservePqVaultAddress(
  handle: PqbtcVaultHandle,
  { vault, level }: PqTransferBitcoin,
  ledger: PqTransferLedger,
): Promise<string> {
  const records = await ledger.read()
  const free = freeVaultKeyFor(vault, level, records)
  if (!free) throw new UserError(t('tooManyBitcoin'))
  const { address } = await handle.issue({ network: 'mainnet', level, index: free.index })
  if (heldVaultAddresses(records, Date.now()).has(address)) throw new UserError(t('noFreeAddress'))
  return address
}
