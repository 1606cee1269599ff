/*
 * Shows a titled address as a ticket, with a button below that copies it and changes its icon and
 * words while `copied` is set.
 */
import { AddressTicket } from './AddressTicket.tsx'
import { BigButton } from './BigButton.tsx'
import { copyText } from './copyText.ts'
import { useCopied } from './useCopied.ts'

import { useAddressBlockT } from './addressBlockTexts.ts'

/** One address on paper, with what may be sent to it. Nothing is drawn for an empty address. */
export function AddressBlock({
  label,
  address,
  note,
  oneOfMany = false,
}: {
  label: string
  address: string
  note: string
  /**
   * Makes the copy button `ghost`, so that several blocks don't each have a `primary` one.
   */
  oneOfMany?: boolean
}) {
  const t = useAddressBlockT()
  const { copied, press } = useCopied(() => copyText(address, t('block.copiedToast')))
  // Stands after the hooks, which React needs to run in every render.
  if (address === '') return null
  return (
    <section className="z-address">
      <header>
        <h2 className="z-head">{label}</h2>
        <p className="z-note">{note}</p>
      </header>
      <AddressTicket address={address} name={label} />
      <BigButton variant={oneOfMany ? 'ghost' : 'primary'} icon={copied ? 'check' : 'copy'} onClick={press}>
        {copied ? t('block.copied') : t('block.copy')}
      </BigButton>
    </section>
  )
}
