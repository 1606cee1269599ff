import type { ReactNode } from 'react'

import { Check } from './Check.tsx'
import { Icon } from './Icon.tsx'

/** What must not be missed before a yes. `wait` asks for care, `bad` means loss, `info` only informs. Never cut or folded. */
export function WarningBox({
  tone = 'wait',
  title,
  children,
  agree,
}: {
  tone?: 'info' | 'wait' | 'bad'
  title?: string | undefined
  children?: ReactNode
  /** The tick that this warning asks for. */
  agree?: { text: ReactNode; checked: boolean; onChange: (checked: boolean) => void } | undefined
}) {
  return (
    <div className="z-box" data-tone={tone} role={tone === 'bad' ? 'alert' : 'note'}>
      <Icon name={tone === 'info' ? 'info' : 'warn'} />
      {title && <b>{title}</b>}
      {children && <div>{children}</div>}
      {agree && (
        <Check checked={agree.checked} onChange={agree.onChange}>
          {agree.text}
        </Check>
      )}
    </div>
  )
}
