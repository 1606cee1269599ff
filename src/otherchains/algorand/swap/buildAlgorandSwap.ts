// The router's group is never signed as it is: the wallet builds its own around the router's transactions.

import { type AlgorandParams, getAlgorandParams } from '#chains/algorand/algorandClient.ts'
import { decodeAlgorandAddress } from '#core/chains/algorand/algorandAddress.ts'
import type { AlgorandFields, AlgorandValue } from '#core/chains/algorand/algorandMsgpack.ts'
import {
  algorandAddressField,
  assignAlgorandGroup,
  buildAlgorandTxn,
  LARGEST_GROUP,
} from '#core/chains/algorand/algorandTransaction.ts'
import { toBigInt } from '#chains/algorand/algodGet.ts'
import type { AlgorandGroupCaps } from '#keyring/core/signRequests.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { UserError } from '#lib/UserError.ts'

import { fetchRouterTxns, type RouterTxn } from './algorandRouter.ts'
import type { AlgorandSwapQuote } from './quoteAlgorandSwap.ts'
import { algorandSwapT as t } from './texts.ts'

export interface AlgorandSwapBuild {
  /** In order, each with the group's id. */
  readonly group: readonly RouterTxn[]
  /** The most that the key ring lets the account's own transactions take. */
  readonly caps: AlgorandGroupCaps
  readonly params: AlgorandParams
}

/** microALGO. */
const MOST_FEES = 100_000n
const OPT_IN = 1

export async function buildAlgorandSwap(quote: AlgorandSwapQuote): Promise<AlgorandSwapBuild> {
  const { fromId, inputRaw, fee, payer } = quote
  const routed = await fetchRouterTxns(quote, payer.fetch)
  const params = await getAlgorandParams(payer.fetch)
  const caps = {
    maxAlgoOut: (fromId === 0n ? inputRaw : fee.feeMicroAlgo) + MOST_FEES,
    maxAssetOut: fromId === 0n ? {} : { [String(fromId)]: inputRaw },
    maxFees: MOST_FEES,
  }
  return { group: assembleAlgorandSwapGroup(quote, params, routed), caps, params }
}

/** Application opt-ins, the asset opt-in, the router's transactions, the service fee. */
function assembleAlgorandSwapGroup(
  { address, toId, needAssetOptIn, appOptIns, fee }: AlgorandSwapQuote,
  params: AlgorandParams,
  routed: readonly RouterTxn[],
): RouterTxn[] {
  const own = (txn: AlgorandFields): RouterTxn => ({ txn, signature: false })
  const common = { ...params, sender: address }
  const optsIn = needAssetOptIn && !routed.some((one) => isOptIn(one, address, toId))
  const all = [
    ...appOptIns.map((id) => own(appOptIn(id, address, params))),
    ...(optsIn
      ? [own(buildAlgorandTxn({ ...common, kind: 'optin', receiver: address, assetId: toId, amount: 0n }))]
      : []),
    ...routed,
    own(buildAlgorandTxn({ ...common, kind: 'pay', receiver: fee.recipient, amount: fee.feeMicroAlgo })),
  ]
  if (all.length > LARGEST_GROUP) throw new UserError(t('tooLong'))
  if (all.some(({ txn, signature }) => !signature && algorandAddressField(txn, 'snd') !== address))
    throw new UserError(t('otherAccount'))
  return assignAlgorandGroup(all.map(({ txn }) => txn)).map((txn, at) => ({
    txn,
    signature: all[at]?.signature ?? false,
  }))
}

function isOptIn({ txn, signature }: RouterTxn, address: string, assetId: bigint): boolean {
  return (
    !signature &&
    txn.get('type') === 'axfer' &&
    toBigInt(txn.get('xaid')) === assetId &&
    toBigInt(txn.get('aamt')) === 0n &&
    algorandAddressField(txn, 'arcv') === address
  )
}

function appOptIn(appId: bigint, address: string, params: AlgorandParams): AlgorandFields {
  return new Map<string, AlgorandValue>([
    ['type', 'appl'],
    ['apid', appId],
    ['apan', OPT_IN],
    ['fee', params.fee],
    ['fv', params.firstValid],
    ['lv', params.lastValid],
    ['gen', params.genesisId],
    ['gh', base64ToBytes(params.genesisHash)],
    ['snd', decodeAlgorandAddress(address)],
  ])
}
