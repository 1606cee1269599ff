import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useModalHold } from '#app/session/useModalHold.ts'
import { useAction } from '#app/ui/flow/useAction.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { Done } from '#lib/outcome.ts'
import { executePasskeyCalls } from '#security/smartAccount/execute/executePasskeyCalls.ts'

import {
  type FoundAccount,
  lookUpAccount,
  type RecoverAsset,
  readMon,
  readToken,
  transferCall,
} from './recovery.ts'

export function useRecover() {
  const [found, setFound] = useState<FoundAccount>()
  const [token, setToken] = useState<RecoverAsset>()
  const [amount, setAmount] = useState('')
  const [error, setError] = useState<string>()
  const reading = useRun({
    onStart: () => setError(undefined),
    onError: (failure) => setError(humanizeError(failure)),
  })
  const transfer = useAction<Done>({
    onDone: () => {
      // A second press must not send the same again.
      setAmount('')
      if (!found) return
      void reading.run(async () => {
        setFound({ ...found, mon: await readMon(found.address) })
        if (token) setToken(await readToken(found.address, token.address))
      })
    },
  })
  useModalHold(transfer.blocked)
  const blocked = reading.busy || transfer.blocked
  const read = (work: () => Promise<void>) => {
    if (blocked) return
    transfer.reset()
    void reading.run(work)
  }
  // An amount means one coin.
  const choose = (asset: RecoverAsset | undefined) => {
    setToken(asset)
    setAmount('')
  }
  return {
    found,
    token,
    amount,
    setAmount,
    transfer,
    blocked,
    problem: error ?? transfer.problem,
    lookUp: (text: string) =>
      read(async () => {
        setFound(undefined)
        choose(undefined)
        setFound(await lookUpAccount(text))
      }),
    loadToken: (text: string) => found && read(async () => choose(await readToken(found.address, text))),
    chooseMon: () => read(async () => choose(undefined)),
    send: (destination: string) => {
      if (!found || blocked) return
      setError(undefined)
      transfer.run(async (onProgress) => {
        const calls = [transferCall(token ?? found.mon, destination, amount)]
        // This device may know nothing of the account, so any passkey may answer.
        return executePasskeyCalls({ address: found.address, calls, allowed: [], onProgress })
      })
    },
  }
}
