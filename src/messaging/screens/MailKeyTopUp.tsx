import { parseEther } from 'viem'

import { Button } from '#app/ui/Button.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fundMailKeyFrom } from '#messaging/identity/mailGas.ts'
import { mailerOf } from '#messaging/mailerOf.ts'

import { useMailT } from './texts.ts'

const AMOUNTS = ['0.05', '0.2']

/** Pays MON from the account to its mail key. While a payment may still land, no second one starts. */
export function MailKeyTopUp({ account, onFunded }: { account: WalletAccount; onFunded: () => void }) {
  const t = useMailT()
  const { run, blocked, status, problem, ending } = useAction({ onDone: onFunded })
  const fund = (amount: string) =>
    run((onProgress) => fundMailKeyFrom(mailerOf(account), account, parseEther(amount), onProgress))
  return (
    <>
      <div className="z-pair">
        {AMOUNTS.map((amount) => (
          <Button key={amount} intent="ghost" disabled={blocked} onClick={() => fund(amount)}>
            {t('msg.onb.fund', { amount })}
          </Button>
        ))}
      </div>
      {status && <Notice tone="wait">{status}</Notice>}
      {problem && <Notice tone={ending?.is === 'unsure' ? 'wait' : 'bad'}>{problem}</Notice>}
    </>
  )
}
