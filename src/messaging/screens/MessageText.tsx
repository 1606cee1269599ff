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
  const t = useMailT()
  const nameOf = (link: PayLinkPayload) =>
    link.kind === 'claim' ? t('msg.payLink') : t('msg.request', { amount: formatUsd(Number(link.amount)) })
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
        {part.memo && ` · ${part.memo}`}
      </Button>
    ),
  )
}
