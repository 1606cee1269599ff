/*
 * Decodes the token and note from the post's own text, so the card can appear while findCall still
 * looks for the row. A text that can't be decoded gives a short note instead of a card.
 */
import { useQuery } from '@tanstack/react-query'

import { decodeCallPost } from '#core/social/records/payloads.ts'
import { findCall } from '#social/calls/callsFile.ts'
import type { PostBodyProps } from '#social/screens/slots.ts'

import { CallCard } from './CallCard.tsx'
import { useCallsT } from './texts.ts'

/** A call in a feed, in place of its record's text. */
export function CallPostBody({ postId, text }: PostBodyProps) {
  const t = useCallsT()
  const { data } = useQuery({ queryKey: ['social-call', postId], queryFn: () => findCall(postId) })
  const call = decodeCallPost(text)
  if (!call) return <em className="z-note">{t('calls.unreadable')}</em>
  return <CallCard token={call.token} note={call.note} row={data} />
}
