import { AddressText } from './AddressText.tsx'
import { QrCode } from './QrCode.tsx'
import { useUiT } from './texts.ts'

/** An address on paper, to be scanned or read out in full. `code` is what the QR code holds, if not the address. */
export function AddressTicket({ address, name, code }: { address: string; name?: string; code?: string }) {
  const t = useUiT()
  return (
    <div className="z-ticket">
      <QrCode text={code ?? address} label={t('ui.qrLabel', { address: name ?? address })} />
      <p>
        <AddressText address={address} />
      </p>
    </div>
  )
}
