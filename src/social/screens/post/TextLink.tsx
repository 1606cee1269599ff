import { attempt } from '#lib/attempt.ts'

/** Splits a text at its https links, which then stand at the odd places. Punctuation after a link isn't part of it. */
export const splitAtLinks = (text: string): string[] => text.split(LINK)

const LINK = /(https:\/\/[^\s<>"')\]。、，！？」）]*[^\s<>"')\]。、，！？」）.,:;!?…])/

const SHOWN_WHOLE = 56
const SHOWN_OF_LONGER = 48

/** A link that a stranger wrote. One that would show another host than it leads to stays text. */
export function TextLink({ href }: { href: string }) {
  const { username = '?', password = '?' } = attempt(() => new URL(href)) ?? {}
  if (username || password) return href
  const shown = href.replace('https://', '')
  return (
    <a href={href} target="_blank" rel="noopener noreferrer nofollow">
      {href.length > SHOWN_WHOLE ? `${shown.slice(0, SHOWN_OF_LONGER)}…` : shown}
    </a>
  )
}
