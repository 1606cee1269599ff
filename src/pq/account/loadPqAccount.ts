import { getBalance, getCode, readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ENTRY_POINT_ABI, ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import { PQ_ACCOUNT_ABI, pqContracts } from '#core/pq/pqAccount.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/** The wallet's account whose recovery phrase holds the keys. Its ordinary address submits the operations. */
export interface PqOwner {
  readonly account: AccountPayer['account']
  readonly keyring: Pick<KeyringCalls, 'pqAccountInfo' | 'signPqUserOp' | 'signEvmTransaction'>
}

export interface PqAccountState {
  readonly net: PqNetwork
  readonly address: Hex
  /** The first operation creates the account. Until then it can only be paid. */
  readonly deployed: boolean
  /** Which everyday key is the present one. */
  readonly hotIndex: number
  readonly hotUses: number
  readonly rootUses: number
  readonly balance: bigint
  /** What the entry point holds for the account's fees. */
  readonly deposit: bigint
  /** Whether the network has the contracts that the account needs. */
  readonly contractsLive: boolean
}

export async function loadPqAccount(
  { account, keyring }: Pick<PqOwner, 'account'> & { keyring: Pick<KeyringCalls, 'pqAccountInfo'> },
  net: PqNetwork = 'monad',
): Promise<PqAccountState> {
  const chain = activeChain(net)
  const client = evmClient(chain)
  const { address } = await keyring.pqAccountInfo(account.id, 0, net)
  const [code, balance, deposit, contractsLive] = await Promise.all([
    getCode(client, { address }),
    getBalance(client, { address }),
    readContract(client, {
      address: ENTRY_POINT_V07,
      abi: ENTRY_POINT_ABI,
      functionName: 'balanceOf',
      args: [address],
    }).catch(() => 0n),
    areContractsLive(chain),
  ])
  const deployed = code !== undefined && code !== '0x'
  const count = async (functionName: 'hotIndex' | 'hotUses' | 'rootUses') =>
    deployed ? Number(await readContract(client, { address, abi: PQ_ACCOUNT_ABI, functionName })) : 0
  const [hotIndex, hotUses, rootUses] = await Promise.all([
    count('hotIndex'),
    count('hotUses'),
    count('rootUses'),
  ])
  return { net, address, deployed, hotIndex, hotUses, rootUses, balance, deposit, contractsLive }
}

async function areContractsLive(chain: ChainDescriptor): Promise<boolean> {
  const { verifier, factory, balanceFloor } = pqContracts()
  const codes = await Promise.all(
    [verifier, factory, balanceFloor].map((address) => getCode(evmClient(chain), { address })),
  )
  return codes.every((code) => code !== undefined && code !== '0x')
}
