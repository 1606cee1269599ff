import type { ReactNode } from 'react'

import { Notice } from '#app/ui/Notice.tsx'

/** One thing that was checked. "open" is still being looked at; "plain" says something without a verdict. */
export function CheckLine({ is, children }: { is: 'good' | 'bad' | 'open' | 'plain'; children: ReactNode }) {
  if (is === 'good' || is === 'bad') return <Notice tone={is}>{children}</Notice>
  return <Notice icon={is === 'open' ? 'clock' : 'info'}>{children}</Notice>
}
