/** Symbols, chain hints and a decimal text, as a proposal gives them. */
export type IntentsPrefill = Readonly<
  Partial<Record<'from' | 'fromChain' | 'to' | 'toChain' | 'amount', string | undefined>>
>

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    intents: { initial?: IntentsPrefill | undefined }
  }
}
