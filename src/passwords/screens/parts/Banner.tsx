import type { ReactNode } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'

const LOOKS = {
  info: { tone: 'info', role: 'status' },
  warn: { tone: 'wait', role: 'alert' },
  // The red box is an alert by itself.
  bad: { tone: 'bad', role: undefined },
} as const

export function Banner({
  kind,
  title,
  children,
  action,
}: {
  kind: keyof typeof LOOKS
  title: string
  children?: ReactNode
  action?: ReactNode
}) {
  const { tone, role } = LOOKS[kind]
  return (
    <div role={role}>
      <WarningBox tone={tone} title={title}>
        {children}
        {action && <div className="kovra-keys">{action}</div>}
      </WarningBox>
    </div>
  )
}
