import type { ReactNode } from 'react'

import { Notice } from '#app/ui/Notice.tsx'

import { type IdentityOptions, useIdentity } from './useIdentity.tsx'

interface Press {
  busy?: boolean
  disabled: boolean
  onClick: () => void
}

/** "Is it you?": asks for the wallet's password or a passkey that gives it. The proof is what the password opens. */
export function ConfirmIdentity<Opened>({
  children,
  ...options
}: IdentityOptions<Opened> & {
  /** The buttons. `passkey` is there when one is offered beside the password. */
  children: (press: { confirm: Press; passkey: Press | undefined }) => ReactNode
}) {
  const { busy, error, hasPasskey, isTyped, byPasskey, byPassword, field } = useIdentity(options)
  const isBeside = options.passkeyFault !== undefined
  const needsNoPassword = hasPasskey === true && !isBeside
  const canConfirm = needsNoPassword || isTyped
  return (
    <>
      {needsNoPassword
        ? error && <Notice tone="bad">{error}</Notice>
        : field(canConfirm ? byPassword : undefined)}
      {children({
        confirm: { busy, disabled: !canConfirm, onClick: needsNoPassword ? byPasskey : byPassword },
        passkey: hasPasskey && isBeside ? { disabled: busy, onClick: byPasskey } : undefined,
      })}
    </>
  )
}
