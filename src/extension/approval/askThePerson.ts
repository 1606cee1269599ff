import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { ExtApprovalRequest } from '#extension/messages.ts'
import { tellBackground } from '#extension/tellBackground.ts'
import { submitSiteCall } from '#guard/pipeline/sitePipeline.ts'
import { type SiteQueue, isAsking, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

import { extSiteCall } from './extSiteCall.ts'

const ignore = () => undefined

/** Resolves when the sheet is done and the last message has left. */
export async function askThePerson(id: string, request: ExtApprovalRequest): Promise<void> {
  let delivery: Promise<void> | undefined
  const send = (message: object) => (delivery = tellBackground(message))
  void submitSiteCall(extSiteCall(id, request, useWalletStore.getState(), send))

  await new Promise<void>((resolve) => {
    const follow = (now: SiteQueue, before = now) => {
      // From the person's yes on, a closed window is no rejection, unless the sheet asks again: then nothing was sent.
      const on = now.busyId === id
      const asksAgain = now.queue.some((one) => one.id === id && !one.undelivered)
      if (on !== (before.busyId === id) && (on || asksAgain))
        tellBackground({ type: 'zelvar-working', id, on }).catch(ignore)
      if (isAsking(now) || on) return
      stop()
      resolve()
    }
    const stop = useSiteQueue.subscribe(follow)
    follow(useSiteQueue.getState())
  })
  await delivery?.catch(ignore)
}
