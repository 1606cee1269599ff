import { useMemo } from 'react'

import type { PanelId } from '#app/navigation/PanelId.ts'
import { type Panels, PanelsContext, usePanels } from '#app/navigation/usePanels.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { Loading } from '#simple/Loading.tsx'

import type { SheetProps, SimpleSheet } from './sheet.ts'

const AssetSheet = lazyScreen(
  () => import('#simple/asset/AssetSheet.tsx').then((file) => file.AssetSheet),
  () => <Loading />,
)
const StockSheet = lazyScreen(
  () => import('#simple/asset/StockSheet.tsx').then((file) => file.StockSheet),
  () => <Loading />,
)
const SendSheet = lazyScreen(
  () => import('#simple/send/SendSheet.tsx').then((file) => file.SendSheet),
  () => <Loading />,
)
const RequestSheet = lazyScreen(
  () => import('#simple/request/RequestSheet.tsx').then((file) => file.RequestSheet),
  () => <Loading />,
)
const AddMoney = lazyScreen(
  () => import('#simple/add/AddMoney.tsx').then((file) => file.AddMoney),
  () => <Loading />,
)
const EarnSheet = lazyScreen(
  () => import('#simple/earn/EarnSheet.tsx').then((file) => file.EarnSheet),
  () => <Loading />,
)
const MyCard = lazyScreen(
  () => import('#simple/add/MyCard.tsx').then((file) => file.MyCard),
  () => <Loading />,
)
const You = lazyScreen(
  () => import('#simple/you/You.tsx').then((file) => file.You),
  () => <Loading />,
)
const Everything = lazyScreen(
  () => import('#simple/everything/Everything.tsx').then((file) => file.Everything),
  () => <Loading />,
)
const Ask = lazyScreen(
  () => import('#simple/ask/Ask.tsx').then((file) => file.Ask),
  () => <Loading />,
)

export function SheetContent({ sheet, ...props }: SheetProps & { sheet: SimpleSheet }) {
  const panels = usePanels()
  const close = useLatestCallback(props.close)
  // A panel opens only once the sheet has left, with its entry in the history.
  const fromSheet = useMemo(
    (): Panels => ({
      ...panels,
      open: (id: PanelId, args: object = {}) => close(() => panels.open(id, args)),
    }),
    [panels, close],
  )
  return (
    <PanelErrorBoundary label="This sheet">
      <PanelsContext value={fromSheet}>{draw(sheet, props)}</PanelsContext>
    </PanelErrorBoundary>
  )
}

function draw(sheet: SimpleSheet, props: SheetProps) {
  switch (sheet.k) {
    case 'asset':
      return <AssetSheet {...props} line={sheet.line} />
    case 'stock':
      return <StockSheet {...props} row={sheet.row} />
    case 'send':
      return <SendSheet {...props} {...sheet} />
    case 'request':
      return <RequestSheet {...props} />
    case 'add':
      return <AddMoney {...props} />
    case 'earn':
      return <EarnSheet {...props} />
    case 'mycard':
      return <MyCard {...props} />
    case 'you':
      return <You {...props} saving={sheet.saving} />
    case 'ask':
      return <Ask {...props} />
    case 'everything':
      return <Everything {...props} />
  }
}
