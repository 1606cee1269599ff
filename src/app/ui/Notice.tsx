import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { LinkButton } from './LinkButton.tsx'

/** One calm remark with its drawing. `bad` is what went wrong or can cost money, `wait` what is not sure yet. */
export function Notice({
  children,
  icon,
  tone,
  id,
  again,
}: {
  children: ReactNode
  icon?: IconName
  tone?: 'bad' | 'wait' | 'good'
  id?: string | undefined
  /** What didn't work can be tried anew: a link after the words. */
  again?: (() => void) | undefined
}) {
  const common = useCommonT()
  return (
    <p
      id={id}
      className={`z-say ${tone ? `z-say--${tone}` : ''}`}
      role={tone === 'bad' ? 'alert' : undefined}
    >
      <Icon name={icon ?? (tone === 'bad' ? 'warn' : tone === 'wait' ? 'clock' : 'check')} />
      <span>
        {children}
        {again && (
          <>
            {' '}
            <LinkButton onClick={again}>{common('act.retry')}</LinkButton>
          </>
        )}
      </span>
    </p>
  )
}
