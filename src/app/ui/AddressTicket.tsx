import { useLayoutEffect, useRef } from 'react'

import { AddressText } from './AddressText.tsx'
import { animatePopIn } from './motion/animateIn.ts'
import { QrCode } from './QrCode.tsx'
import { useUiT } from './texts.ts'

/** An address on paper, to be scanned or read out in full. `code` is what the QR code holds, if not the address. */
export function AddressTicket({ address, name, code }: { address: string; name?: string; code?: string }) {
  const t = useUiT()
  const ticket = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => void animatePopIn(ticket.current?.querySelector('svg') ?? null), [address])
  return (
    <div ref={ticket} className="z-ticket">
      <QrCode text={code ?? address} label={t('ui.qrLabel', { address: name ?? address })} />
      <p>
        <AddressText address={address} />
      </p>
    </div>
  )
}
