import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { chainById } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { reportedUnits } from '#lib/amounts/reportedUnits.ts'
import { asRecord } from '#lib/asValue.ts'
import { isOpenCoin, readOpenCoin } from '#portfolio/external/coinSources.ts'

/** How much of a network's own coin an account has, in base units. Throws when that can't be read. */
export async function readFeeCoin(account: WalletAccount, network: string): Promise<bigint> {
  const kind = chainById(network)?.kind
  if (kind === 'evm') return readTokenBalance(activeChain(network), account.evmAddress, 'native')
  if (kind === 'solana') {
    const answer = await solanaRpc(activeChain(network).rpcs, 'getBalance', [account.solanaAddress])
    return reportedUnits(asRecord(answer)['value'])
  }
  const { raw, available } = isOpenCoin(network) ? await readOpenCoin(network, account) : {}
  if (raw === undefined || !available) throw new Error(`The balance on ${network} is unknown.`)
  return raw
}
