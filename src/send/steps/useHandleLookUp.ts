import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useRun } from '#app/ui/useRun.ts'

import { useStepsT } from './texts.ts'
import type { SendRecipient } from './threeStepSend.ts'

/** Looks a typed name up when asked, or `who` is known to be meant by it. An answer counts only while that name still stands in the field. */
export function useHandleLookUp(
  text: string,
  resolveHandle: (name: string) => Promise<SendRecipient | null>,
  /** Answers with what speaks against them. */
  onChoose: (who: SendRecipient) => string | undefined,
): { busy: boolean; fault: string | undefined; lookUp: (who?: string) => void } {
  const t = useStepsT()
  const { busy, run } = useRun()
  const [refused, setRefused] = useState<{ handle: string; why: string }>()
  const choose = useLatestCallback((asked: string, who: SendRecipient) => {
    const why = asked === text && onChoose(who)
    if (why) setRefused({ handle: asked, why })
  })
  const lookUp = async (handle: string, found = handle) => {
    setRefused(undefined)
    try {
      const who = await resolveHandle(found)
      if (who) choose(handle, who)
      else setRefused({ handle, why: t('send.notShared', { name: handle }) })
    } catch (error) {
      setRefused({ handle, why: humanizeError(error, t('send.notFound')) })
    }
  }
  return {
    busy,
    fault: refused?.handle === text ? refused.why : undefined,
    lookUp: (who) => void run(() => lookUp(text, who)),
  }
}
