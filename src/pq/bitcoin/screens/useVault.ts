import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'
import { type PqbtcPublicNetwork, pqbtcDataSource } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { scanPqbtcVault } from '#pq/bitcoin/chain/scanPqbtcVault.ts'
import { shownVaultAddresses } from '#pq/bitcoin/chain/shownVaultAddresses.ts'
import { measurePqbtcDevice } from '#pq/bitcoin/search/measurePqbtcDevice.ts'
import { assertDepositInTime } from '#pq/transfer/checkPqTransferPayable.ts'
import { heldVaultAddresses } from '#pq/transfer/core/pqTransferRecord.ts'
import { pqTransferLedger } from '#pq/transfer/pqTransferLedger.ts'
import { suggestedFeeRate } from '#pq/bitcoin/spend/suggestedFeeRate.ts'

const RESCAN_MS = 180_000
const OLD_MS = 600_000
const FEE_LIFE_MS = 120_000

export type Vault = ReturnType<typeof useVault>

/** One account's vault on one network, followed while a screen shows it. */
export function useVault(account: WalletAccount, network: PqbtcPublicNetwork) {
  const queries = useQueryClient()
  const [handle] = useState(() => keyring.pqbtc(account.id))
  // A payment doesn't wait behind the many requests of a scan.
  const [source] = useState(() => pqbtcDataSource(network))
  const [scanner] = useState(() => pqbtcDataSource(network))
  const looksFar = useRef(false)
  const [openedMs] = useState(() => Date.now())
  /** From before a reload, or long ago. */
  const isFromEarlier = ({ scannedAt }: PqbtcVaultView) =>
    1000 * scannedAt < Math.max(performance.timeOrigin, openedMs - OLD_MS)

  const queryKey = ['pqbtc', account.id, network]
  const scan = useQuery({
    queryKey,
    queryFn: async ({ signal }) => {
      const known = queries.getQueryData<PqbtcVaultView>(queryKey)
      // Another device may have used the vault since an earlier visit, beyond where a quick scan ends.
      const isQuick = known !== undefined && !isFromEarlier(known) && !looksFar.current
      const view = await scanPqbtcVault(handle, network, until(signal, scanner), isQuick)
      looksFar.current = false
      return view
    },
    refetchInterval: pollUnlessModal(RESCAN_MS),
    // The client tries again by itself.
    retry: false,
  })
  const readHeld = async () => heldVaultAddresses(await pqTransferLedger(account).read(), Date.now())
  const held = useQuery({
    queryKey: ['pqbtc-held', account.id],
    queryFn: readHeld,
  })
  const shownAddresses = shownVaultAddresses(account.id, network)
  const readShown = async (): Promise<ReadonlySet<string>> => new Set(await shownAddresses.read())
  // As they were when the vault was opened: while somebody copies an address, it stays the same.
  const shown = useQuery({
    queryKey: ['pqbtc-shown', account.id, network],
    queryFn: () => readShown().catch(() => new Set<string>()),
    staleTime: Infinity,
    gcTime: 0,
  })
  const fee = useQuery({
    queryKey: ['pqbtc-fee', network],
    queryFn: () => source.feeRate(),
    staleTime: FEE_LIFE_MS,
    refetchInterval: FEE_LIFE_MS,
    retry: false,
  })
  const device = useQuery({
    queryKey: ['pqbtc-device'],
    queryFn: () => measurePqbtcDevice(),
    staleTime: Infinity,
    retry: false,
  })

  return {
    account,
    network,
    handle,
    source,
    view: scan.data,
    problem: scan.error,
    isScanning: scan.isFetching,
    /** The view is from an earlier visit, or the last scan has failed. */
    isOld: scan.isError || (scan.data !== undefined && isFromEarlier(scan.data)),
    /** Addresses that transfers between vaults wait for. */
    held: held.data,
    readHeld,
    /** Addresses that an earlier visit has shown. */
    shown: shown.data,
    readShown,
    noteShown: shownAddresses.add,
    /** Rejects when the payment would come too late for the transfer that it is for. */
    assertInTime: (to: string) => assertDepositInTime(pqTransferLedger(account), to),
    /** `far`: as after a restore, for deposits that this device doesn't expect. */
    refresh: (far = false) => {
      looksFar.current ||= far
      void queries.invalidateQueries({ queryKey })
    },
    /** What was just done to a key shows at once; the scan takes its time. */
    note: (keyId: string, change: Partial<PqbtcKeyView>) =>
      void queries.setQueryData<PqbtcVaultView>(
        queryKey,
        (view) =>
          view && {
            ...view,
            keys: view.keys.map((key) => (key.keyId === keyId ? { ...key, ...change } : key)),
          },
      ),
    /** Nothing while the explorers don't tell: with a guess, a spend could wait for weeks. */
    suggestedRate: fee.data === undefined ? undefined : suggestedFeeRate(fee.data),
    device: device.data,
    isMeasuring: device.isFetching,
    measureAgain: () =>
      void queries
        .fetchQuery({ queryKey: ['pqbtc-device'], queryFn: () => measurePqbtcDevice(true) })
        .catch(() => undefined),
  }
}

/** Ends a scan that nobody waits for: its next request fails. */
function until(signal: AbortSignal, source: EsploraClient): EsploraClient {
  return {
    ...source,
    addressTxs: async (address) => {
      signal.throwIfAborted()
      return source.addressTxs(address)
    },
  }
}
