import { useState } from 'react'

import { Declined } from '#app/ui/flow/flow.ts'
import { ALGO } from '#chains/algorand/algorandAccount.ts'
import { type AssetRisk, getAlgorandPrice } from '#chains/algorand/algorandAssets.ts'
import { algorandAddressOf } from '#chains/algorandType.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { figureOf } from '#otherchains/parts/sumOf.ts'

import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useAlgorandHoldings, useAlgoToken } from './algorandQueries.ts'
import { type AlgoToken, heldAlgoToken } from './algoToken.ts'
import { maxAlgoSwapInput } from './swap/algorandSwapFee.ts'
import { type AlgorandSwapQuote, quoteAlgorandSwap } from './swap/quoteAlgorandSwap.ts'
import { algorandT as t } from './texts.ts'

export interface AlgorandSwapPlan {
  readonly quote: AlgorandSwapQuote
  readonly from: AlgoToken
  readonly to: AlgoToken
  /** The risk of the asset that is bought, where there is any. */
  readonly risk: AssetRisk | undefined
  /** What one of it is worth, in dollars. */
  readonly outPrice: number | null
}

export type AlgorandSwapForm = ReturnType<typeof useAlgorandSwapForm>

/** The pair is kept by id: decimals and risks are the node's, never a search result's. */
export function useAlgorandSwapForm(
  { account, accountType }: AlgorandOwner,
  initial: { from: bigint; to: bigint },
) {
  const [ids, setIds] = useState(initial)
  const [amount, setAmount] = useState('')
  const [slippageBps, setSlippageBps] = useState(100)
  const given = useAlgoToken(ids.from)
  const bought = useAlgoToken(ids.to)
  const { account: own, assets = [] } =
    useAlgorandHoldings(algorandAddressOf(account, accountType)).data ?? {}
  const [from, to] = [given.token, bought.token]
  const risk = bought.risk?.level === 'ok' ? undefined : bought.risk
  const heldOf = (id: bigint) => own?.holdings.find(({ assetId }) => assetId === id)
  const needsOptIn = own !== undefined && to.id !== 0n && !heldOf(to.id)
  const heldRaw = own && (from.id === 0n ? own.amount : (heldOf(from.id)?.amount ?? 0n))
  const maxRaw = own && from.id === 0n ? maxAlgoSwapInput(own, Number(needsOptIn)) : heldRaw

  const plan = async (): Promise<AlgorandSwapPlan | Declined> => {
    const inputRaw = typedAmount(amount, from.decimals)
    if (maxRaw !== undefined && inputRaw > maxRaw)
      return from.id === 0n
        ? lacksAlgo(inputRaw, maxRaw)
        : new Declined(t('sw.notEnoughToken', { symbol: from.symbol }))
    const [quote, outPrice] = await Promise.all([
      quoteAlgorandSwap(
        { account, keyring },
        {
          fromId: from.id,
          toId: to.id,
          inputRaw,
          fromDecimals: from.decimals,
          slippagePct: slippageBps / 100,
          accountType,
        },
      ),
      to.id === 0n ? null : getAlgorandPrice(to.id),
    ])
    const { algoNeeded, algoAvailable } = quote
    return algoNeeded > algoAvailable
      ? lacksAlgo(algoNeeded, algoAvailable)
      : { quote, from, to, risk, outPrice }
  }
  const reverse = () => setIds({ from: ids.to, to: ids.from })
  return {
    from,
    to,
    isKnown: given.isKnown && bought.isKnown,
    error: given.error ?? bought.error,
    risk,
    needsOptIn,
    held: assets.map(heldAlgoToken),
    /** Nothing while it is unknown. */
    heldRaw: given.isKnown ? heldRaw : undefined,
    /** What of it can be swapped. */
    maxRaw: given.isKnown ? maxRaw : undefined,
    amount,
    setAmount,
    slippageBps,
    setSlippageBps,
    pickFrom: (id: bigint) => (id === ids.to ? reverse() : setIds({ ...ids, from: id })),
    pickTo: (id: bigint) => (id === ids.from ? reverse() : setIds({ ...ids, to: id })),
    reverse,
    plan,
  }
}

const lacksAlgo = (need: bigint, have: bigint) =>
  new Declined(t('sw.notEnoughAlgo', { need: figureOf(need, ALGO), have: figureOf(have, ALGO) }))
