import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { copyText } from '#app/ui/copyText.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Row } from '#app/ui/Row.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { toast } from '#app/ui/toast.ts'
import { useCopied } from '#app/ui/useCopied.ts'

import { type Contact, shortContactAddress } from './contact.ts'
import { contactKindLine } from './contactKinds.ts'
import { useContactsT } from './texts.ts'
import { useAddressBookStore } from './useAddressBookStore.ts'

export function ContactRow({ c, onEdit }: { c: Contact; onEdit: () => void }) {
  const t = useContactsT()
  const common = useCommonT()
  const remove = useAddressBookStore((book) => book.remove)
  const { copied, press } = useCopied(() => copyText(c.address, t('book.copiedToast', { label: c.label })))
  const [sure, setSure] = useState(false)
  const confirm = () => {
    try {
      remove(c.id)
    } catch {
      toast(t('book.notStored'), 'alert')
    }
  }
  return (
    <Row
      mark={<TokenIcon symbol={contactKindLine(c.kind).symbol} size={32} />}
      name={c.label}
      note={
        <>
          <button className="z-mono" type="button" title={t('book.copyAddress')} onClick={press}>
            {copied ? common('act.copied') : shortContactAddress(c.address)}
          </button>
          {c.note && ` · ${c.note}`}
        </>
      }
      value={
        <span className="z-bar__do">
          <LinkButton onClick={onEdit}>{t('book.edit')}</LinkButton>
          {sure ? (
            <LinkButton onClick={confirm}>{common('act.confirm')}</LinkButton>
          ) : (
            <LinkButton onClick={() => setSure(true)}>{t('book.delete')}</LinkButton>
          )}
        </span>
      }
    />
  )
}
