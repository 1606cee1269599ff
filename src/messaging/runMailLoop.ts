import { isModalOpen } from '#app/session/modalHolds.ts'
import { accountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { poll } from '#lib/poll.ts'

import { hasMailIdentity } from './identity/mailSettings.ts'
import { onMailActivity } from './mailActivity.ts'
import type { Mailer } from './Mailer.ts'
import { mailerOf } from './mailerOf.ts'
import { receiveMail, startMailLoop } from './mailLoop.ts'
import { listMailThreads } from './mailThreads.ts'
import { t } from './texts.ts'
import { useUnreadMail } from './unreadMail.ts'

/** As often as the open account's, while nobody looks at messages. */
const OTHERS_EVERY_MS = 30_000

/** What comes to the other accounts on this device is told, too. */
export function runMailLoop({ account }: { account: { id: string } }): () => void {
  const withMail = () => useWalletStore.getState().accounts.filter(({ id }) => hasMailIdentity(id))
  const readOthers = async () => {
    for (const other of withMail().filter(({ id }) => id !== account.id))
      // The next round tries again.
      await receiveMail(mailerOf(other), () => t('arrivedFor', { name: accountName(other) })).catch(
        () => undefined,
      )
  }
  let isOver = false
  const count = () => {
    for (const one of withMail())
      unreadOf(mailerOf(one)).then(
        (unread) => isOver || useUnreadMail.setState({ [one.id]: unread }),
        // A list that doesn't open has a screen that says so.
        () => undefined,
      )
  }
  count()
  const stops = [
    startMailLoop(mailerOf(account)),
    poll(readOthers, { everyMs: OTHERS_EVERY_MS, paused: isModalOpen }),
    onMailActivity(count),
  ]
  return () => {
    isOver = true
    for (const stop of stops) stop()
    useUnreadMail.setState({}, true)
  }
}

async function unreadOf(mailer: Mailer): Promise<number> {
  const [threads, requests] = await Promise.all([
    listMailThreads(mailer),
    mailer.stores.loadMailRequests(mailer.accountId),
  ])
  return threads.reduce((sum, { unread }) => sum + unread, requests.length)
}
