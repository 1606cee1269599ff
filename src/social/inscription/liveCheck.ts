import { getCode } from 'viem/actions'

import { monadClient } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const ASK_AGAIN_MS = 60_000

export interface LiveCheck {
  /** Throws when no node answers. */
  readonly isLive: () => Promise<boolean>
}

/** Whether a contract stands on Monad: a yes holds until the page is reloaded, a no for a minute. */
export function liveCheck(address: Hex | ''): LiveCheck {
  let known: { isLive: Promise<boolean>; until: number } | undefined
  return {
    isLive: () => {
      if (!address) return Promise.resolve(false)
      if (known && Date.now() < known.until) return known.isLive
      const asked = { isLive: hasCode(address), until: Infinity }
      known = asked
      void asked.isLive.then(
        (isLive) => (asked.until = isLive ? Infinity : Date.now() + ASK_AGAIN_MS),
        () => (asked.until = 0),
      )
      return asked.isLive
    },
  }
}

async function hasCode(address: Hex): Promise<boolean> {
  const code = await getCode(monadClient(), { address })
  return code !== undefined && code !== '0x'
}
