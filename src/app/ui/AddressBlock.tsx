import { AddressTicket } from './AddressTicket.tsx'
import { BigButton } from './BigButton.tsx'
import { copyText } from './copyText.ts'
import { Notice } from './Notice.tsx'
import { useCopied } from './useCopied.ts'

import { useAddressBlockT } from './addressBlockTexts.ts'

/** One address on paper, with what may be sent to it. Nothing is drawn for an empty address. */
export function AddressBlock({
  label,
  address,
  note,
  unseen = false,
  oneOfMany = false,
}: {
  label: string
  address: string
  note: string
  /** What arrives here doesn't show in the wallet. */
  unseen?: boolean
  oneOfMany?: boolean
}) {
  const t = useAddressBlockT()
  const { copied, press } = useCopied(() => copyText(address, t('block.copiedToast')))
  if (address === '') return null
  return (
    <section className="z-address">
      <header>
        <h2 className="z-head">{label}</h2>
        <p className="z-note">{note}</p>
        {unseen && <Notice tone="wait">{t('block.unseen')}</Notice>}
      </header>
      <AddressTicket address={address} name={label} />
      <BigButton variant={oneOfMany ? 'ghost' : 'primary'} icon={copied ? 'check' : 'copy'} onClick={press}>
        {copied ? t('block.copied') : t('block.copy')}
      </BigButton>
    </section>
  )
}
