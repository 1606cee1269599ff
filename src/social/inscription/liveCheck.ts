import { hasCode } from '#chains/evm/hasCode.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const ASK_AGAIN_MS = 60_000

/**
 * Whether a contract stands on Monad: a yes holds until the page is reloaded, a no for a minute. Throws when no node
 * answers. `anew` asks even after a yes: coins sent to an address without code are gone.
 */
export function liveCheck(address: Hex | ''): (anew?: boolean) => Promise<boolean> {
  let known: { isLive: Promise<boolean>; until: number } | undefined
  return (anew = false) => {
    if (!address) return Promise.resolve(false)
    if (known && !anew && Date.now() < known.until) return known.isLive
    const asked = { isLive: hasCode(monadClient(), address), until: Infinity }
    known = asked
    void asked.isLive.then(
      (isLive) => (asked.until = isLive ? Infinity : Date.now() + ASK_AGAIN_MS),
      () => (asked.until = 0),
    )
    return asked.isLive
  }
}
