// A contract may behave differently in a block than in the preview. This is the most that it could take then.

import { type ContractFunctionParameters, parseAbi } from 'viem'
import { multicall } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { kuru } from '#config/deployment/kuru.ts'
import { sites } from '#config/deployment/sites.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { clipText } from '#guard/core/clipText.ts'
import type { SiteEvmCall } from '#guard/requests/siteRequest.ts'
import { asList } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { listedToken, nativeAssetFacts, tokenAssetFacts } from './assetFacts.ts'
import { tokenAmountText } from './core/tokenAmountText.ts'
import { t } from './texts.ts'
import { usdOf } from './valuation.ts'

export interface WorstCase {
  /** Null when it can't be measured. */
  readonly usd: number | null
  readonly notes: readonly string[]
}

const abi = parseAbi([
  'function balanceOf(address owner) view returns (uint256)',
  'function decimals() view returns (uint8)',
  'function supportsInterface(bytes4 id) view returns (bool)',
  // Kuru's; only the first of its eleven results is read.
  'function verifiedMarket(address market) view returns (uint32 pricePrecision, uint96 sizePrecision)',
])
const ERC721 = '0x80ac58cd'
const ERC1155 = '0xd9b67a26'

const NOTHING: WorstCase = { usd: 0, notes: [] }
const unknown = (note: string): WorstCase => ({ usd: null, notes: [note] })

export async function worstCaseCharge(
  chain: ChainDescriptor,
  signer: string,
  { to, value }: SiteEvmCall,
  allowances: readonly { token: string; amount: bigint }[],
): Promise<WorstCase> {
  const parts = await Promise.all([
    value > 0n ? coinsSent(chain, value) : NOTHING,
    ...allowances.map(({ token, amount }) => allowed(chain, token, amount)),
    to ? heldIn(chain, signer, to) : NOTHING,
  ])
  return (
    parts.find(({ usd }) => usd === null) ?? {
      usd: parts.reduce((sum, { usd }) => sum + (usd ?? 0), 0),
      notes: parts.flatMap(({ notes }) => notes),
    }
  )
}

async function coinsSent(chain: ChainDescriptor, value: bigint): Promise<WorstCase> {
  const usd = usdOf(await nativeAssetFacts(chain), value)
  return usd === null ? unknown(t('noPrice', { symbol: chain.gasToken.symbol })) : { usd, notes: [] }
}

async function allowed(chain: ChainDescriptor, token: string, amount: bigint): Promise<WorstCase> {
  const facts = await tokenAssetFacts(chain, token)
  const usd = usdOf(facts, amount)
  return usd === null ? unknown(t('approvesUnpriced', { symbol: facts.symbol })) : { usd, notes: [] }
}

/** What the called contract itself keeps for the signer. */
async function heldIn(chain: ChainDescriptor, signer: string, to: Hex): Promise<WorstCase> {
  const inner = sites.innerBalanceContracts.find(
    (one) => one.chain === chain.id && one.address === to.toLowerCase(),
  )
  if (inner) return unknown(t('innerBalance', { name: t(`contract.${inner.name}`) }))
  if (listedToken(chain.id, to)) return NOTHING

  let answers: unknown[]
  try {
    answers = await probe(chain, signer, to)
  } catch (error) {
    const { shortMessage = 'RPC error' } = error as { shortMessage?: string }
    return unknown(t('cantCheck', { error: clipText(shortMessage, 60) }))
  }
  const [balance, decimals, is721, is1155, market] = answers
  if (Number(asList(market)[0]) > 0) return unknown(t('kuruMarket'))
  if (typeof balance !== 'bigint' || balance === 0n) return NOTHING
  if (is721 === true || is1155 === true) return unknown(t('holdsNfts'))
  if (decimals === undefined) return unknown(t('holdsNonStandard'))
  const facts = await tokenAssetFacts(chain, to)
  const { symbol } = facts
  const usd = usdOf(facts, balance)
  if (usd === null) return unknown(t('holdsUnpriced', { symbol }))
  return {
    usd,
    notes: [t('wholeBalance', { symbol, amount: tokenAmountText(balance, facts.decimals ?? 0) })],
  }
}

/** One multicall. A read that the contract refuses is undefined; throws when the node gave no answer. */
async function probe(chain: ChainDescriptor, signer: string, address: Hex): Promise<unknown[]> {
  const reads: ContractFunctionParameters[] = [
    { abi, address, functionName: 'balanceOf', args: [signer] },
    { abi, address, functionName: 'decimals' },
    { abi, address, functionName: 'supportsInterface', args: [ERC721] },
    { abi, address, functionName: 'supportsInterface', args: [ERC1155] },
  ]
  if (chain.id === 'monad')
    reads.push({ abi, address: kuru.legacy.router, functionName: 'verifiedMarket', args: [address] })
  const results = await multicall(evmClient(chain), {
    contracts: reads,
    batchSize: 0,
    deployless: !chain.multicall3,
  })
  // viem reports a failed multicall as the same error on every read, which must not pass for "holds nothing".
  const [first, second] = results
  if (first?.error && first.error === second?.error) throw first.error
  return results.map(({ result }) => result)
}
