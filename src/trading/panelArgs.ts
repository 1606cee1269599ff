import type { PerpsPrefill } from './perps/core/ticket.ts'

/** Texts, as a proposal gives them. */
export type KuruPrefill = Readonly<Partial<Record<'market' | 'side' | 'price' | 'size', string | undefined>>>

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    /** `initialMarket` is a market's id, or any text that names one. */
    kuru: { initialMarket?: string | undefined; prefill?: KuruPrefill | undefined }
    hyperliquid: { initial?: PerpsPrefill | undefined }
    hellotrade: { initial?: PerpsPrefill | undefined }
  }
}
