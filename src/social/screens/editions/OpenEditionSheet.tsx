import { useState } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { openEdition } from '#social/editions/changeEditions.ts'
import {
  type EditionTerms,
  buildEditionTerms,
  formatEditionPrice,
  validateEditionTerms,
} from '#social/editions/editionTerms.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { useEditionT } from './texts.ts'

const WINDOWS = [
  { days: 0, name: 'ed.make.untilSoldOut' },
  { days: 1, name: 'ed.make.h24' },
  { days: 7, name: 'ed.make.d7' },
  { days: 30, name: 'ed.make.d30' },
] as const

export function OpenEditionSheet({
  item: { id, inscription, media },
  onClose,
}: {
  item: InscribedPost
  onClose: () => void
}) {
  const t = useEditionT()
  const { writer } = useSection()
  const [supply, setSupply] = useState('100')
  const [price, setPrice] = useState('')
  const [royalty, setRoyalty] = useState('5')
  const [days, setDays] = useState<number>(0)
  const action = useAction({
    onDone: () => {
      toast(t('ed.opened'))
      onClose()
    },
  })
  const fault = validateEditionTerms(supply, price, royalty)
  const terms = buildEditionTerms(supply, price, royalty, days)
  return (
    <WriteSheet
      title={t('ed.make')}
      label={t('ed.make.aria')}
      action={action}
      button={t('ed.make.go')}
      doing={t('ed.make.busy')}
      missing={fault !== undefined}
      onConfirm={() =>
        action.run((onProgress) => openEdition(writer, id, inscription.root, terms, { onProgress }))
      }
      onClose={onClose}
    >
      <p className="z-text">{t(media.length > 0 ? 'ed.make.introMedia' : 'ed.make.intro')}</p>
      <TextField
        label={t('ed.make.supply')}
        inputMode="numeric"
        maxLength={7}
        disabled={action.blocked}
        value={supply}
        onChange={setSupply}
      />
      <NumberField
        label={t('ed.make.price')}
        unit="MON"
        placeholder={t('ed.make.pricePh')}
        disabled={action.blocked}
        value={price}
        onChange={setPrice}
      />
      <NumberField
        label={t('ed.make.royalty')}
        unit="%"
        disabled={action.blocked}
        value={royalty}
        onChange={setRoyalty}
      />
      <div className="z-field">
        <p className="z-note">{t('ed.make.window')}</p>
        <Choices
          label={t('ed.make.window')}
          choices={WINDOWS.map((one) => ({ id: one.days, text: t(one.name), disabled: action.blocked }))}
          chosen={days}
          onChoose={setDays}
        />
      </div>
      {fault ? <Notice tone="bad">{fault}</Notice> : <Terms terms={terms} />}
    </WriteSheet>
  )
}

function Terms({ terms: { supply, price } }: { terms: EditionTerms }) {
  const t = useEditionT()
  const isOne = supply === 1
  const n = supply.toLocaleString('en-US')
  const each = formatEditionPrice(price)
  const total = formatEditionPrice(price * BigInt(supply))
  const paid = isOne
    ? t('ed.make.termsPaid.one', { price: each, total })
    : t('ed.make.termsPaid.other', { n, price: each, total })
  const free = isOne
    ? t('ed.make.termsFree.one', { price: each })
    : t('ed.make.termsFree.other', { n, price: each })
  return (
    <Points
      points={[
        price > 0n ? paid : free,
        t('ed.make.final'),
        price === 0n && t('ed.make.freeAll'),
        t('ed.make.retract'),
      ]}
    />
  )
}
