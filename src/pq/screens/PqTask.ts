import type { Trouble } from '#app/ui/flow/flow.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { PqAccountState } from '#pq/account/loadPqAccount.ts'

import type { PqAccountView } from './usePqAccount.ts'

export interface PqTaskProps {
  readonly view: PqAccountView
  readonly state: PqAccountState
  readonly portfolio: Portfolio | undefined
  /** The tick that each review asks for. One is enough while the panel is open. */
  readonly understood: boolean
  readonly setUnderstood: (understood: boolean) => void
  /** Why nothing can be sent from the account now. */
  readonly blocked: Trouble | undefined
  readonly onClose: () => void
}
