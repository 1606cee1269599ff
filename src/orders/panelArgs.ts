import type { OrderPrefill } from './ordersLoop.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    orders: { initial?: OrderPrefill | undefined }
  }
}
