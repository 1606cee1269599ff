/*
 * Draws a QR code of the address with the full text below, and animates the code in whenever the
 * address changes.
 */
import { useLayoutEffect, useRef } from 'react'

import { AddressText } from './AddressText.tsx'
import { animatePopIn } from './motion/animateIn.ts'
import { QrCode } from './QrCode.tsx'
import { useUiT } from './texts.ts'

/** An address on paper, to be scanned or read out in full. */
export function AddressTicket({ address, name }: { address: string; name?: string }) {
  const t = useUiT()
  const ticket = useRef<HTMLDivElement>(null)
  // A layout effect runs before the browser paints, so the animation can start without a flash.
  useLayoutEffect(() => void animatePopIn(ticket.current?.querySelector('svg') ?? null), [address])
  return (
    <div ref={ticket} className="z-ticket">
      <QrCode text={address} label={t('ui.qrLabel', { address: name ?? address })} />
      <p>
        <AddressText address={address} />
      </p>
    </div>
  )
}
