/*
 * Lets a persona choose a number of copies of an edition and pay for them in one go. The chosen
 * count drives the total, the button, the check of the balance and the call to `collectEdition`.
 * Success shows a toast and closes the sheet.
 */
import { useState } from 'react'

import { CountStepper } from '#app/ui/CountStepper.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { collectEdition } from '#social/editions/changeEditions.ts'
import { copiesLeft, formatEditionPrice } from '#social/editions/editionTerms.ts'
import type { Edition } from '#social/editions/readEditions.ts'
import { formatMon } from '#social/format/socialTexts.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { useSaleT } from '#social/screens/sales/texts.ts'
import { usePersonaBalance } from '#social/screens/sales/usePersonaBalance.ts'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { useEditionT } from './texts.ts'

/**
 * The stepper stops at this or at what is left, whichever is smaller: with 7 left it ends at 7,
 * with 50 at 20. With none left it still allows 1, as a count of 0 makes no sense, and `missing`
 * is set instead.
 */
const COLLECT_MAX_AT_ONCE = 20

export function CollectSheet({ id, edition, onClose }: { id: Hex; edition: Edition; onClose: () => void }) {
  const t = useEditionT()
  const sale = useSaleT()
  const { writer } = useSection()
  const balance = usePersonaBalance()
  const [count, setCount] = useState(1)
  const action = useAction({
    onDone: () => {
      toast(count === 1 ? t('ed.collected.one') : t('ed.collected.other', { n: count }))
      onClose()
    },
  })
  const left = copiesLeft(edition)
  // The price is a bigint, so the count is converted first: 3 copies at a price of 5 come to 15.
  const total = edition.price * BigInt(count)
  // A balance that isn't known yet doesn't count as short, and one that equals the total is
  // enough. When this is true the balance is known, which the notice below relies on.
  const isShort = balance !== undefined && balance < total
  const price = formatEditionPrice(total)
  return (
    <WriteSheet
      title={t('ed.collect.title')}
      note={t('ed.collect.status', {
        left: left.toLocaleString('en-US'),
        supply: edition.supply.toLocaleString('en-US'),
        price: formatEditionPrice(edition.price),
      })}
      action={action}
      button={total > 0n ? t('ed.collect.pay', { price }) : t('ed.collect.free')}
      doing={t('ed.collect.busy')}
      about={[count, edition.price]}
      missing={isShort || left === 0}
      onConfirm={() => action.run((onProgress) => collectEdition(writer, id, count, edition, { onProgress }))}
      onClose={onClose}
    >
      <CountStepper
        label={sale('common.copies')}
        fewer={sale('common.fewer')}
        more={sale('common.more')}
        value={count}
        most={Math.max(1, Math.min(left, COLLECT_MAX_AT_ONCE))}
        disabled={action.blocked}
        onChange={setCount}
      />
      <Points
        points={[
          t(total > 0n ? 'ed.collect.payPaid' : 'ed.collect.payFree', { total: price }),
          t(count === 1 ? 'ed.collect.held.one' : 'ed.collect.held.other'),
          t('ed.collect.notShare'),
        ]}
      />
      {isShort && <Notice tone="bad">{sale('common.personaShort', { amount: formatMon(balance) })}</Notice>}
    </WriteSheet>
  )
}
