import { getSdkError } from '@walletconnect/utils'

import { forgetSession, listenToKit } from './listenToKit.ts'
import { openKit } from './openKit.ts'
import { refreshWcSessions } from './refreshWcSessions.ts'

export type RunningKit = Awaited<ReturnType<typeof runKit>>

/** `isLive` turns false when the wallet is being wiped or another tab has taken over: nothing is stored from then on. */
export async function runKit(isLive: () => boolean) {
  const { kit, close } = await openKit(isLive)
  const stopListening = isLive() ? listenToKit(kit) : undefined
  if (isLive()) refreshWcSessions(kit)
  const tellSite = (topic: string) =>
    kit.disconnectSession({ topic, reason: getSdkError('USER_DISCONNECTED') })
  return {
    pair: (uri: string) => kit.pair({ uri }),
    disconnect: async (topic: string) => {
      if (topic in kit.getActiveSessions()) await tellSite(topic)
      forgetSession(kit, topic)
    },
    disconnectAll: () => Promise.allSettled(Object.keys(kit.getActiveSessions()).map(tellSite)),
    stop: () => {
      stopListening?.()
      close()
    },
  }
}
