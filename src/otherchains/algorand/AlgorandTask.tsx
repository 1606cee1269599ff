import { ComingPanel } from '#app/ui/ComingPanel.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { HoldingSendScreen } from '#send/holding/HoldingSendScreen.tsx'

import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useRefreshAlgorand } from './algorandQueries.ts'
import type { AlgoToken } from './algoToken.ts'

const AlgorandSwap = lazyScreen(
  () => import('./AlgorandSwap.tsx').then((file) => file.AlgorandSwap),
  ComingPanel,
)

export type Task = { is: 'send'; token: AlgoToken; maxRaw: bigint } | { is: 'swap'; from: bigint; to: bigint }

/** A payment or a swap, in place of the screen that asked for it. Leaving it reads the holdings anew. */
export function AlgorandTask({
  task,
  onClose,
  ...owner
}: AlgorandOwner & { task: Task; onClose: () => void }) {
  const refresh = useRefreshAlgorand()
  const leave = () => {
    refresh()
    onClose()
  }
  if (task.is === 'swap')
    return <AlgorandSwap {...owner} initialFrom={task.from} initialTo={task.to} onClose={leave} />
  const { id, symbol, decimals } = task.token
  return (
    <HoldingSendScreen
      target={{ kind: 'algorand', assetId: String(id), symbol, decimals, accountType: owner.accountType }}
      account={owner.account}
      max={displayNumber(task.maxRaw, decimals)}
      maxRaw={task.maxRaw}
      onClose={leave}
    />
  )
}
