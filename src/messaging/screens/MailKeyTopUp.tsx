import { useCallback } from 'react'
import { parseEther } from 'viem'

import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useFeeCoinArrival } from '#app/session/feeCoinRequest.ts'
import { Button } from '#app/ui/Button.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { GetFeeCoin } from '#app/ui/flow/Reason.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { tooMuch } from '#chains/tooMuch.ts'
import { movableRaw } from '#core/chains/gasReserve.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { fundMailKeyFrom, heldMon } from '#messaging/identity/mailGas.ts'
import { mailerOf } from '#messaging/mailerOf.ts'

import { useMailT } from './texts.ts'
import { useMailRead } from './useMailRead.ts'

const AMOUNTS = ['0.05', '0.2', '0.5', '2', '5', '20']
/** For the payment of a top-up itself, generously. */
const FEE_WEI = parseEther('0.05')

interface TopUpProps {
  account: WalletAccount
  onFunded: () => void
  /** What the mail key lacks. */
  needWei?: bigint
}

/** Pays MON from the account to its mail key. While a payment may still land, no second one starts, also after a reload. */
export function MailKeyTopUp({ account, onFunded, needWei = 0n }: TopUpProps) {
  const t = useMailT()
  const common = useCommonT()
  const panels = usePanels()
  const { value: held, again } = useMailRead(useCallback(() => heldMon(account), [account]))
  const reread = () => {
    onFunded()
    again()
  }
  useFeeCoinArrival(again)
  const { run, blocked, status, problem, ending } = useAction({ onDone: reread })
  const least = AMOUNTS.findIndex((amount) => parseEther(amount) >= needWei)
  const amounts = AMOUNTS.slice(least).slice(0, 2)
  const fund = (amount: string) =>
    run(async (onProgress) => {
      const outcome = await fundMailKeyFrom(mailerOf(account), account, parseEther(amount), onProgress)
      // Perhaps because an earlier one has landed: the next press has to know what the key holds.
      if (outcome.is === 'unsent') reread()
      return outcome
    })
  const stays = <p className="z-note">{t('msg.onb.stays')}</p>
  const leastWei = parseEther(amounts[0] ?? '0')
  if (held && movableRaw(held) <= leastWei && !status && !problem) {
    const noMon = t('msg.onb.noMon', { mon: amountText(movableRaw(held), 18, 4) })
    const { raw, kept = 0n } = held
    return (
      <>
        {stays}
        <Notice tone="wait" again={again}>
          {tooMuch(held, leastWei + 1n, noMon) ?? noMon}{' '}
          <GetFeeCoin need={{ network: 'monad', missing: kept + leastWei + FEE_WEI - raw }} />
        </Notice>
        {panels.has('receive') && (
          <Button intent="ghost" onClick={() => panels.open('receive', { initialChain: 'monad' })}>
            {common('act.receive')}
          </Button>
        )}
      </>
    )
  }
  return (
    <>
      {stays}
      <div className="z-pair">
        {amounts.map((amount) => (
          <ConfirmButton
            key={amount}
            about={[amount]}
            variant="ghost"
            className="z-btn--small"
            disabled={blocked}
            onClick={() => fund(amount)}
          >
            {t('msg.onb.fund', { amount })}
          </ConfirmButton>
        ))}
      </div>
      {status && <Notice tone="wait">{status}</Notice>}
      {problem && <Notice tone={ending?.is === 'unsure' ? 'wait' : 'bad'}>{problem}</Notice>}
    </>
  )
}
