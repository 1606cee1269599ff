/*
 * Switches between the Algorand home, a token's detail and a task such as a swap, all for one
 * account. The request that opened the panel picks the first view; after that the views replace
 * each other through local state, and closing an inner one leads back to the home, not out of the
 * panel.
 */
import { useLayoutEffect, useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import type { AlgorandRequest } from '#app/session/algorandRequest.ts'
import { ALGORAND_USDC_ID } from '#chains/algorand/algorandAssets.ts'
import { setAlgorandType, useAlgorandType } from '#chains/algorandType.ts'

import { AlgorandHome } from './AlgorandHome.tsx'
import { AlgorandTask, type Task } from './AlgorandTask.tsx'
import { AlgorandTokenDetail } from './AlgorandTokenDetail.tsx'

type View = Task | { is: 'token'; id: bigint } | { is: 'home' }

export function AlgorandPanel({ account, onClose, ...request }: PanelProps<'algorand'>) {
  const [accountType] = useAlgorandType(account)
  // The request is read on the first render only, so a later render does not throw the user out of
  // the current view.
  const [view, show] = useState(() => firstView(request))
  const askedType = request.accountType
  // A layout effect runs before the browser paints, so the address of the type stored earlier does
  // not flash up when the request asks for the other one.
  useLayoutEffect(() => {
    if (askedType) setAlgorandType(account.id, askedType)
  }, [account.id, askedType])
  const owner = { account, accountType }
  const home = () => show({ is: 'home' })
  if (view.is === 'token') return <AlgorandTokenDetail {...owner} assetId={view.id} onClose={home} />
  if (view.is !== 'home') return <AlgorandTask {...owner} task={view} onClose={home} />
  return (
    <AlgorandHome {...owner} onTask={show} onToken={(id) => show({ is: 'token', id })} onClose={onClose} />
  )
}

/**
 * Ids arrive as decimal text and become bigints here. A swap without ids goes from ALGO, id 0, to
 * USDC, and a token view without an id falls back to the home.
 */
function firstView({ view, fromId = '0', toId, assetId }: AlgorandRequest): View {
  if (view === 'swap') return { is: 'swap', from: BigInt(fromId), to: BigInt(toId ?? ALGORAND_USDC_ID) }
  return view === 'token' && assetId ? { is: 'token', id: BigInt(assetId) } : { is: 'home' }
}
