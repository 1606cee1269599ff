/*
 * Sends a token privately to another address in the pool. Planning checks the recipient and the
 * account's next nonce before a review is shown, and acting sends to the address the plan holds.
 * The frame, the amount field and the result texts are shared with the other pool moves.
 */
import { useState } from 'react'
import type { Hex } from 'viem'

import { useFlow } from '#app/ui/flow/useFlow.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import type { Done } from '#lib/outcome.ts'
import { nextVirtualNonce } from '#privacy/pool/moves/openMove.ts'
import { assertCanReceive, privateSend, strictAddress } from '#privacy/pool/moves/privateSend.ts'
import { usePayee } from '#send/rules/usePayee.ts'

import { PoolMoveSheet } from './PoolMoveSheet.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { useDzT } from './texts.ts'
import { usePoolAmount } from './usePoolAmount.tsx'

export function SendSheet({ network, owner, tokens, balances, registered, onClose }: PoolSheetProps) {
  const t = useDzT()
  const { party } = usePayee(owner.account)
  const own = owner.account.evmAddress
  const [recipient, setRecipient] = useState('')
  const sum = usePoolAmount(tokens, balances, t('dz.asset'))
  const { token, amount } = sum
  const flow = useFlow<{ readonly to: Hex }, Done>({
    plan: async () => {
      // Gets the text as typed, so a recipient who cannot receive this token is turned down before
      // the review.
      await assertCanReceive(network, own, token, recipient)
      // The nonce itself is not used here. The call is awaited so that a failure, such as an
      // earlier payment in the way, ends the planning rather than the sending.
      await nextVirtualNonce(network, own)
      // The parsed address becomes the plan, so the one reviewed is the one paid, whatever the
      // text field holds later.
      return { to: strictAddress(recipient) }
    },
    act: (plan, onProgress) =>
      privateSend(network, { ...owner, intent: plan, onProgress }, token, plan.to, amount),
  })
  return (
    <PoolMoveSheet
      move="send"
      network={network}
      owner={owner}
      balances={balances}
      sum={sum}
      flow={flow}
      lacks={recipient ? undefined : t('dz.to.missing')}
      review={({ to }) => ({
        // No first-payment warning: it is about exchanges, and none has an account in the pool.
        party: party({ network: network.zelvarChainId, to, isFirstHere: false }),
        facts: {},
      })}
      onClose={onClose}
    >
      <TextField
        label={t('dz.recipientUser')}
        code
        placeholder="0x…"
        value={recipient}
        onChange={(text) => setRecipient(text.trim())}
      />
      {registered === false && <Notice icon="info">{t('dz.tip')}</Notice>}
    </PoolMoveSheet>
  )
}
