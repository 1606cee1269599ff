import { Button } from '#app/ui/Button.tsx'
import { formatUsd } from '#lib/format/usd.ts'
import { type PayLinkPayload, splitPayLinks } from '#send/pay/core/payLink.ts'

import { useMailT } from './texts.ts'

/** A request and a pay link can be pressed. Any other link stays text: whoever writes decides where it leads. */
export function MessageText({
  text,
  mine,
  onOpen,
}: {
  text: string
  mine: boolean
  onOpen: (link: PayLinkPayload) => void
}) {
  const nameOf = useLinkName()
  return splitPayLinks(text).map((part, at) =>
    typeof part === 'string' ? (
      part
    ) : (
      <Button
        key={at}
        intent={mine ? 'ghost' : 'primary'}
        icon={part.kind === 'claim' ? 'link' : 'request'}
        onClick={() => onOpen(part)}
      >
        {nameOf(part)}
      </Button>
    ),
  )
}

/** The same in one line of words, for lists. */
export function MessagePreview({ text }: { text: string }) {
  const nameOf = useLinkName()
  const words = splitPayLinks(text).map((part) => (typeof part === 'string' ? part : nameOf(part)))
  return <bdi>{words.join('') || '…'}</bdi>
}

function useLinkName(): (link: PayLinkPayload) => string {
  const t = useMailT()
  return ({ kind, amount, memo }) => {
    const name = kind === 'claim' ? t('msg.payLink') : t('msg.request', { amount: formatUsd(Number(amount)) })
    return memo ? `${name} · ${memo}` : name
  }
}
