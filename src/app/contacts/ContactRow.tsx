import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { copyText } from '#app/ui/copyText.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Row } from '#app/ui/Row.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { toast } from '#app/ui/toast.ts'

import { type Contact, shortContactAddress } from './contact.ts'
import { contactKindLine } from './contactKinds.ts'
import { useContactsT } from './texts.ts'
import { useAddressBookStore } from './useAddressBookStore.ts'

/** A contact of the address book, with what can be done about it. */
export function ContactRow({ c, onEdit }: { c: Contact; onEdit: () => void }) {
  const t = useContactsT()
  const common = useCommonT()
  const remove = useAddressBookStore((book) => book.remove)
  const [copied, setCopied] = useState(false)
  const [sure, setSure] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), 1200)
    return () => clearTimeout(timer)
  }, [copied])
  const confirm = () => {
    try {
      remove(c.id)
    } catch {
      toast(t('book.notStored'), 'alert')
    }
  }
  const copy = () => void copyText(c.address, t('book.copiedToast', { label: c.label })).then(setCopied)
  return (
    <Row
      mark={<TokenIcon symbol={contactKindLine(c.kind).symbol} size={32} />}
      name={c.label}
      note={
        <>
          <button className="z-mono" type="button" title={t('book.copyAddress')} onClick={copy}>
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
