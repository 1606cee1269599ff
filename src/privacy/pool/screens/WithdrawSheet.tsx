import { useEffect, useRef, useState } from 'react'

import { useFlow } from '#app/ui/flow/useFlow.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import type { Done } from '#lib/outcome.ts'
import { nextVirtualNonce } from '#privacy/pool/moves/openMove.ts'
import {
  callOffWithdrawal,
  executeWithdrawal,
  type PreparedWithdrawal,
  prepareWithdrawal,
} from '#privacy/pool/moves/withdraw.ts'
import { usePayee } from '#send/rules/usePayee.ts'
import { valueGap } from '#swap/core/reviewQuote.ts'
import { valueWarning } from '#swap/review/quoteSummary.tsx'

import { PoolMoveSheet } from './PoolMoveSheet.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { shownAmount } from './shownAmount.ts'
import { useDzT } from './texts.ts'
import { usePoolAmount } from './usePoolAmount.tsx'

export function WithdrawSheet({ network, owner, tokens, balances, onClose }: PoolSheetProps) {
  const t = useDzT()
  const { party } = usePayee(owner.account)
  const [to, setTo] = useState('')
  const sum = usePoolAmount(tokens, balances, t('dz.asset'))
  const { token, amount } = sum
  const announced = useRef<PreparedWithdrawal>(undefined)
  const callOff = useLatestCallback(() => {
    const left = announced.current
    announced.current = undefined
    if (left) callOffWithdrawal(network, owner.account.evmAddress, left.intentId).catch(() => undefined)
  })
  useEffect(() => callOff, [callOff])
  const flow = useFlow<PreparedWithdrawal, Done>({
    plan: async () => {
      callOff()
      await nextVirtualNonce(network, owner.account.evmAddress)
      announced.current = await prepareWithdrawal(network, owner, token, to, amount)
      return announced.current
    },
    act: (prepared, onProgress) => {
      announced.current = undefined
      return executeWithdrawal(network, { ...owner, intent: prepared, onProgress }, token, prepared)
    },
  })
  const warningText = (code: string) =>
    code === 'recipient_is_depositor'
      ? t('dz.q.depositorWarn')
      : cleanTokenText(code.replaceAll('_', ' '), 120)
  return (
    <PoolMoveSheet
      move="withdraw"
      network={network}
      owner={owner}
      balances={balances}
      sum={sum}
      flow={flow}
      lacks={to ? undefined : t('dz.to.missing')}
      review={(prepared) => ({
        party: party(
          {
            network: network.zelvarChainId,
            to: prepared.to,
            coin: token.isNative ? undefined : token.address,
          },
          prepared.warnings.map((code) => ({ tone: 'wait', text: warningText(code) })),
        ),
        children: valueWarning(valueGap(Number(prepared.amount), Number(arrivingOf(prepared)))),
        facts: {
          [t('dz.q.recipientGets')]:
            prepared.recipientAmount > 0n ? shownAmount(prepared.recipientAmount, token) : '—',
          [t('dz.q.fee')]: shownAmount(prepared.protocolFee, token),
        },
      })}
      onClose={onClose}
    >
      <TextField
        label={t('dz.withdrawTo')}
        code
        placeholder="0x…"
        value={to}
        onChange={(text) => setTo(text.trim())}
      />
    </PoolMoveSheet>
  )
}

const arrivingOf = ({ amount, recipientAmount, protocolFee }: PreparedWithdrawal) =>
  recipientAmount || amount - protocolFee
