import { lazy, Suspense } from 'react'

import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'

import { useSimpleT } from '#simple/texts.ts'
import type { SheetProps, SimpleSheet } from './sheet.ts'

const AssetSheet = lazy(() =>
  import('#simple/asset/AssetSheet.tsx').then((file) => ({ default: file.AssetSheet })),
)
const SendSheet = lazy(() =>
  import('#simple/send/SendSheet.tsx').then((file) => ({ default: file.SendSheet })),
)
const AddMoney = lazy(() => import('#simple/add/AddMoney.tsx').then((file) => ({ default: file.AddMoney })))
const MyCard = lazy(() => import('#simple/add/MyCard.tsx').then((file) => ({ default: file.MyCard })))
const You = lazy(() => import('#simple/you/You.tsx').then((file) => ({ default: file.You })))
const Everything = lazy(() =>
  import('#simple/everything/Everything.tsx').then((file) => ({ default: file.Everything })),
)

export function SheetContent({ sheet, ...props }: SheetProps & { sheet: SimpleSheet }) {
  const t = useSimpleT()
  return (
    <PanelErrorBoundary label="This sheet">
      <Suspense fallback={<p className="z-note">{t('loading')}</p>}>{draw(sheet, props)}</Suspense>
    </PanelErrorBoundary>
  )
}

function draw(sheet: SimpleSheet, props: SheetProps) {
  switch (sheet.k) {
    case 'asset':
      return <AssetSheet {...props} line={sheet.line} />
    case 'send':
      return <SendSheet {...props} {...sheet} />
    case 'add':
      return <AddMoney {...props} />
    case 'mycard':
      return <MyCard {...props} />
    case 'you':
      return <You {...props} saving={sheet.saving} />
    case 'everything':
      return <Everything {...props} />
  }
}
