/*
 * A notice with a check mark for `good` and an info icon otherwise. Without a tone, the prop is
 * left out entirely.
 */
import { Notice } from '#app/ui/Notice.tsx'

export const Status = ({ tone, children }: { tone: 'good' | 'wait' | undefined; children: string }) => (
  <Notice {...(tone && { tone })} icon={tone === 'good' ? 'check' : 'info'}>
    {children}
  </Notice>
)
