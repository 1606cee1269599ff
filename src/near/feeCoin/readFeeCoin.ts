import { activeChain } from '#chains/activeChain.ts'
import { getAptosBalance } from '#chains/aptos/aptosReads.ts'
import type { ChainBalance } from '#chains/chainBalance.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { readNearBalance } from '#chains/near/nearAccountReads.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { getSuiBalance } from '#chains/sui/suiBalances.ts'
import { getTronBalance } from '#chains/tron/tronBalances.ts'
import { getXrpBalance } from '#chains/xrp/getXrpBalance.ts'
import { chainById } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { reportedUnits } from '#lib/amounts/reportedUnits.ts'
import { asRecord } from '#lib/asValue.ts'

/** How much of a network's own coin an account has, in base units. Throws when that can't be read. */
export async function readFeeCoin(account: WalletAccount, network: string): Promise<bigint> {
  const kind = chainById(network)?.kind
  if (kind === 'evm') return readTokenBalance(activeChain(network), account.evmAddress, 'native')
  if (kind === 'solana') {
    const answer = await solanaRpc(activeChain(network).rpcs, 'getBalance', [account.solanaAddress])
    return reportedUnits(asRecord(answer)['value'])
  }
  if (network === 'near') return (await readNearBalance(account.nearAddress)).spendableYocto
  const { raw, available } = (await OTHERS[network]?.(account)) ?? {}
  if (raw === undefined || !available) throw new Error(`The balance on ${network} is unknown.`)
  return raw
}

const OTHERS: Readonly<Record<string, (account: WalletAccount) => Promise<ChainBalance>>> = {
  aptos: ({ aptosAddress }) => getAptosBalance(aptosAddress),
  sui: ({ suiAddress }) => getSuiBalance(suiAddress),
  tron: ({ tronAddress }) => getTronBalance(tronAddress),
  xrp: ({ xrpAddress }) => getXrpBalance(xrpAddress),
}
