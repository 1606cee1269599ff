import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'

import type { OwnPqEvmAddresses } from './core/pqTransferProblem.ts'

/** Making the keys of an account takes a second or two. */
const MOST_ACCOUNTS = 20

/** The post-quantum accounts of the account and of the wallet's others. Rejects only when the first can't be read. */
export async function ownPqEvmAddresses(
  keyring: Pick<KeyringCalls, 'pqAccountInfo'>,
  account: Pick<WalletAccount, 'id'>,
  accounts: readonly Pick<WalletAccount, 'id' | 'kind'>[],
): Promise<OwnPqEvmAddresses> {
  if (!PQ_CONTRACTS) return { monad: [], ethereum: [] }
  const others = accounts.filter(({ id, kind }) => kind === 'hd' && id !== account.id)
  const ids = [account, ...others].slice(0, MOST_ACCOUNTS).map(({ id }) => id)
  const addressOf = async (id: string, net: PqNetwork) => (await keyring.pqAccountInfo(id, 0, net)).address
  const on = async (net: PqNetwork) => {
    const [first, ...rest] = ids.map((id) => addressOf(id, net))
    const found = await Promise.allSettled(rest)
    return [await first, ...found.map((one) => (one.status === 'fulfilled' ? one.value : undefined))].filter(
      (address) => address !== undefined,
    )
  }
  const [monad, ethereum] = await Promise.all([on('monad'), on('ethereum')])
  return { monad, ethereum }
}
