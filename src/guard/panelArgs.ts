import type {} from '#app/navigation/PanelArgs.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    monadapps: { initialChain?: 'monad' | 'near' | undefined }
    connect: {
      /** The `wc:` URI of a site that asks to be connected. */
      initialUri?: string | undefined
    }
  }
}
