// Who has published which keys, and who holds which handle. These are a node's answers: a bundle counts only after its
// hash and self-signature have been checked.

import { getAbiItem, isAddressEqual, parseEventLogs, zeroAddress } from 'viem'
import { getTransactionReceipt, readContract } from 'viem/actions'

import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { readKnownLogs } from '#chains/evm/readLogs.ts'
import { isMailContract, MAIL_ABI } from '#core/mail/mailContract.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { mailContractAddress, monadChain, monadClient } from './monadChain.ts'
import { t } from './texts.ts'

export interface MailRecord {
  readonly bundleHash: Hex
  /** The block of the latest publication. */
  readonly publishedAt: bigint
  readonly version: number
  /** 0 without one. */
  readonly id: number
  /** Empty without one. */
  readonly handle: string
}

export interface PublishedBundle {
  readonly bundle: Hex
  readonly selfSig: Hex
  readonly version: number
}

const contract = () => ({ address: mailContractAddress(), abi: MAIL_ABI })

/** Null for an address that never published. */
export async function lookupMailRecord(address: Hex, client = monadClient()): Promise<MailRecord | null> {
  const [bundleHash, publishedAt, version, id, handle] = await readContract(client, {
    ...contract(),
    functionName: 'lookup',
    args: [address],
  })
  return publishedAt === 0n ? null : { bundleHash, publishedAt, version, id: Number(id), handle }
}

/** For what decides, for good, whose keys are written to or read with: it takes more than one node's word. */
export function agreedOnMonad<Answer>(
  read: (client: EvmClient) => Promise<Answer>,
  same?: (one: NonNullable<Answer>, other: NonNullable<Answer>) => boolean,
): Promise<Answer> {
  const ifSplit = () => {
    throw new UserError(t('keysDisputed'), { code: 'nodes-disagree' })
  }
  return agreed(monadChain(), (one) => read(evmClient(one)), { same, ifSplit })
}

export const agreedMailRecord = (address: Hex): Promise<MailRecord | null> =>
  agreedOnMonad(
    (client) => lookupMailRecord(address, client),
    (one, other) =>
      one.bundleHash === other.bundleHash &&
      one.publishedAt === other.publishedAt &&
      one.handle === other.handle &&
      one.id === other.id,
  )

export async function resolveHandle(handle: string, client = monadClient()): Promise<Hex | null> {
  return holder(await readContract(client, { ...contract(), functionName: 'resolve', args: [handle] }))
}

export async function ownerOfId(id: number, client = monadClient()): Promise<Hex | null> {
  return holder(await readContract(client, { ...contract(), functionName: 'ownerOf', args: [BigInt(id)] }))
}

/** The owner's last publication in that block. */
export async function publishedBundleAt(owner: Hex, block: bigint): Promise<PublishedBundle | null> {
  const logs = await readKnownLogs(monadChain(), {
    address: mailContractAddress(),
    event: getAbiItem({ abi: MAIL_ABI, name: 'Published' }),
    args: { owner },
    fromBlock: block,
    toBlock: block,
  })
  const [last] = logs
    .filter(
      ({ address, blockNumber, args }) =>
        isMailContract(address) && blockNumber === block && isAddressEqual(args.owner, owner),
    )
    .toSorted((a, b) => b.args.version - a.args.version)
  return last ? { bundle: last.args.bundle, selfSig: last.args.selfSig, version: last.args.version } : null
}

/** Null also when the receipt can't be read: the claim stands, and the record will tell its id. */
export async function claimedIdOf(hash: Hex): Promise<number | null> {
  try {
    const { logs } = await getTransactionReceipt(monadClient(), { hash })
    const claimed = parseEventLogs({ abi: MAIL_ABI, eventName: 'Claimed', logs }).find(({ address }) =>
      isMailContract(address),
    )
    return claimed ? Number(claimed.args.id) : null
  } catch {
    return null
  }
}

function holder(address: Hex): Hex | null {
  return address === zeroAddress ? null : address
}
