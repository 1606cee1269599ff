import { isAddressEqual, parseAbi, parseEventLogs } from 'viem'
import { getTransaction } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const TRANSFER = parseAbi(['event Transfer(address indexed from, address indexed to, uint256 value)'])

/** What a delivery on Monad brought the account, in base units. Nothing when that can't be told. */
export async function measureReceived(
  hash: string,
  token: string,
  evmAddress: string,
): Promise<bigint | undefined> {
  if (!/^0x[0-9a-f]{64}$/i.test(hash)) return undefined
  const chain = activeChain('monad')
  const owner = evmAddress as Hex
  try {
    if (token === 'native') {
      const { to, value } = await getTransaction(evmClient(chain), { hash: hash as Hex })
      return to && isAddressEqual(to, owner) ? value : undefined
    }
    const { receipt, hadEffect } = await readReceipt(chain, hash as Hex)
    const arrived = parseEventLogs({ abi: TRANSFER, logs: receipt.logs }).filter(
      ({ address, args }) => isAddressEqual(address, token as Hex) && isAddressEqual(args.to, owner),
    )
    const sum = arrived.reduce((total, { args }) => total + args.value, 0n)
    return hadEffect && sum > 0n ? sum : undefined
  } catch {
    return undefined
  }
}
