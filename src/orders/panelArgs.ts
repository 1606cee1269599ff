import type { OrderPrefill } from './orderPrefill.ts'

/** What the agent proposes to watch, in its own texts. */
export type WatchPrefill = Partial<
  Record<'kind' | 'token' | 'chain' | 'side' | 'target' | 'amount', string | undefined>
>

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    orders: { initial?: OrderPrefill | undefined }
    limits: { initial?: WatchPrefill | undefined }
  }
}
