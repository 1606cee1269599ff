import { useCallback } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { missingForRefused } from '#messaging/sending/missingForRefused.ts'
import { t as mailerT } from '#messaging/texts.ts'

import { MailKeyTopUp } from './MailKeyTopUp.tsx'
import { useMailT } from './texts.ts'
import { TryAgain } from './TryAgain.tsx'
import { useMailRead } from './useMailRead.ts'

/** Under a conversation with a text that wasn't sent. Whoever lacks only MON on the mail key adds it here. */
export function RefusedText({
  mailer,
  account,
  contactKey,
  busy,
  onRetry,
}: {
  mailer: Mailer
  account: WalletAccount | undefined
  contactKey: string
  busy: boolean
  onRetry: () => void
}) {
  const t = useMailT()
  const read = useCallback(() => missingForRefused(mailer, contactKey), [mailer, contactKey])
  const { value: missing = 0n, again } = useMailRead(read, { live: true })
  const isShort = missing > 0n
  const goOn = () => {
    // While the text goes out, nothing more is offered to be added.
    again()
    onRetry()
  }
  return (
    <>
      {!busy && (
        <TryAgain text={joinSentences(isShort && mailerT('outOfGas'), t('msg.waiting'))} onClick={onRetry} />
      )}
      {isShort && account && <MailKeyTopUp account={account} needWei={missing} onFunded={goOn} />}
    </>
  )
}
