import { type Hex, encodeFunctionData, erc721Abi, getAddress, isAddressEqual, parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { monadPublicClient } from '#chains/evm/monad.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import { causesOf } from '#chains/errorTexts.ts'
import { cindreval } from '#config/deployment/relics.ts'
import { relicTagBytes } from '#core/privacy/relics/relicSecrets.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import type { Failure } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'
import type { MonadSender } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

import { type HeldRelic, nextOwnTag } from './scanRelics.ts'
import { sendRelicCall } from './sendRelicCall.ts'
import { relicsT as t } from './texts.ts'
import { CINDREVAL_ABI, readRelic } from './vault.ts'

export interface SealableToken {
  readonly collection: Hex
  readonly id: bigint
  /** Only of ERC-1155 tokens. */
  readonly amount?: bigint | undefined
}

export interface Sealed {
  readonly hash: string
  readonly relic: HeldRelic
}

const ERC1155_ABI = parseAbi([
  'function balanceOf(address account, uint256 id) view returns (uint256)',
  'function safeTransferFrom(address from, address to, uint256 id, uint256 value, bytes data)',
])

const LOOK_EVERY_MS = 500
const LOOK_FOR_MS = 8 * LOOK_EVERY_MS

/** Of an ERC-1155 token. */
export function heldUnits(owner: string, { collection, id }: SealableToken): Promise<bigint> {
  return readContract(monadPublicClient(), {
    address: collection,
    abi: ERC1155_ABI,
    functionName: 'balanceOf',
    args: [getAddress(owner), id],
  })
}

export async function assertHeld(owner: string, token: SealableToken): Promise<void> {
  const { amount } = token
  if (amount === undefined) {
    const holder = await holderOf(token)
    if (!holder || !isAddressEqual(holder, getAddress(owner)))
      throw new UserError(t('notHeld'), { code: 'not-held' })
    return
  }
  if (amount <= 0n) throw new UserError(t('nothingToSeal'), { code: 'not-held' })
  if ((await heldUnits(owner, token)) < amount) throw new UserError(t('holdsFewer'), { code: 'not-held' })
}

/** `undefined` for a token that was never made or is gone, which collections say by reverting. */
async function holderOf({ collection, id }: SealableToken): Promise<Hex | undefined> {
  const question = { address: collection, abi: erc721Abi, functionName: 'ownerOf', args: [id] } as const
  try {
    return await readContract(monadPublicClient(), question)
  } catch (error) {
    const isNowhere = causesOf(error).some(({ name }) => name === 'ContractFunctionZeroDataError')
    if (isNowhere || decodeRevert(error)) return undefined
    throw error
  }
}

/** Puts a token into the vault, under a tag that only this account can derive. */
export async function sealNft(sender: MonadSender, token: SealableToken): Promise<Sealed | Failure<Sealed>> {
  const owner = getAddress(sender.account.evmAddress)
  let place = { slot: 0, tag: 0n }
  const outcome = await sendRelicCall(sender, {
    label: t('step.seal'),
    paid: { coin: { address: 'nft', symbol: 'NFT' }, amount: null },
    call: async (vault, onStep) => {
      onStep(t('checkingToken'))
      await assertHeld(owner, token)
      place = await nextOwnTag((await confidentialV2Keys(sender)).secret)
      onStep(t('sealing'))
      return { to: token.collection, data: sealCallData(owner, vault, token, place.tag) }
    },
  })
  return whenKnown(outcome, { done: ({ hash }) => findSealed(hash, token, place) })
}

function sealCallData(owner: Hex, vault: Hex, { id, amount }: SealableToken, tag: bigint): Hex {
  const data = bytesTo0x(relicTagBytes(tag))
  const functionName = 'safeTransferFrom'
  return amount === undefined
    ? encodeFunctionData({ abi: erc721Abi, functionName, args: [owner, vault, id, data] })
    : encodeFunctionData({ abi: ERC1155_ABI, functionName, args: [owner, vault, id, amount, data] })
}

/** The token has left. A node may take a moment to show where it is; going on looks again and sends nothing. */
async function findSealed(
  hash: string,
  token: SealableToken,
  place: { slot: number; tag: bigint },
): Promise<Sealed | Failure<Sealed>> {
  const relic = await pollUntil(() => sealedRelic(token, place.tag), {
    everyMs: LOOK_EVERY_MS,
    timeoutMs: LOOK_FOR_MS,
  })
  if (relic) return { hash, relic: { ...relic, slot: place.slot, branch: 'slot' } }
  return {
    is: 'partial',
    hash,
    error: new UserError(t('notShownYet'), { code: 'not-shown-yet' }),
    leaves: '',
    canStartOver: false,
    resume: () => findSealed(hash, token, place),
  }
}

async function sealedRelic({ collection, id }: SealableToken, tag: bigint) {
  const relicId = await readContract(monadPublicClient(), {
    address: getAddress(cindreval),
    abi: CINDREVAL_ABI,
    functionName: 'sealedOf',
    args: [tag],
  })
  const relic = relicId === 0n ? null : await readRelic(relicId)
  const isIt = relic && isAddressEqual(relic.collection, collection) && relic.id === id && relic.tag === tag
  return isIt ? relic : undefined
}
