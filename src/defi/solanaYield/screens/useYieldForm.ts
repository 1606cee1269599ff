import { useState } from 'react'

import { useAction } from '#app/ui/flow/useAction.ts'
import { simulateThenSend, type YieldTransaction } from '#defi/solanaYield/simulateThenSend.ts'
import { useReadAfter } from '#defi/useReadAfter.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Done } from '#lib/outcome.ts'

export type YieldTab = 'jito' | 'kamino' | 'marginfi' | 'perps'
export type YieldForm = ReturnType<typeof useYieldForm>

interface Fields {
  readonly tab: YieldTab
  readonly direction: 'in' | 'out'
  /** The chosen reserve or bank. */
  readonly symbol: string
  readonly text: string
  /** "Max" of a withdrawal was pressed: what has been earned since comes out, too. */
  readonly takesAll: boolean
  readonly isAgreed: boolean
}

/** One form and one action for all tabs: nothing is started beside what runs or may have landed. */
export function useYieldForm(account: WalletAccount) {
  const [fields, setFields] = useState<Fields>({
    tab: 'jito',
    direction: 'in',
    symbol: 'SOL',
    text: '',
    takesAll: false,
    isAgreed: false,
  })
  const action = useAction<Done>({
    onDone: () => setFields((last) => ({ ...last, text: '' })),
  })
  useReadAfter(action, 'solana-yield')
  return {
    ...fields,
    action,
    change: (changes: Partial<Fields>) => {
      if (action.busy) return
      if (changes.tab) action.reset()
      setFields({
        ...fields,
        // Each venue has risks of its own to agree to.
        ...(changes.tab && { isAgreed: false }),
        ...(changes.text !== undefined && { takesAll: false }),
        ...changes,
      })
    },
    send: (prepare: (wallet: string) => Promise<YieldTransaction>) =>
      action.run((onProgress) => simulateThenSend({ account, keyring }, prepare, onProgress)),
  }
}
