import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'

import { useAction } from '#app/ui/flow/useAction.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { report } from '#lib/outcome.ts'
import type { NearBuyRecord } from '#near/buy/core/nearBuyRecord.ts'
import { type BuyEnding, finishIntentsBuy } from '#near/buy/finishIntentsBuy.ts'
import type { StartedBuy } from '#near/buy/startIntentsBuy.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { buyT as t } from './texts.ts'

export type FinishingBuy = ReturnType<typeof useFinishBuy>

/** The second half of a buy through intents, from a fresh deposit or from a stored record. */
export function useFinishBuy(account: WalletAccount) {
  const queries = useQueryClient()
  const [record, setRecord] = useState<NearBuyRecord>()
  const action = useAction<BuyEnding>({ onDone: () => refreshMoney(queries) })
  const life = useRef<AbortController>(undefined)
  // When the wallet locks, the buy stays open instead of failing at a key ring that no longer signs.
  useEffect(() => {
    const controller = (life.current = new AbortController())
    return () => controller.abort()
  }, [])

  const finish = ({ record: wanted, checkDeposit }: Omit<StartedBuy, 'is'>) => {
    if (action.blocked) return
    setRecord(wanted)
    action.run((onProgress) => {
      report(onProgress, { doing: t('buy.checkingOrder') })
      const options = { account, keyring, onProgress, checkDeposit, signal: life.current?.signal }
      return finishIntentsBuy(options, wanted.depositAddress)
    })
  }
  return { record, action, finish, leave: () => setRecord(undefined) }
}
