export {}

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    /** The amount is of `initialAsset`: MON, SOL or ETH. */
    stake: { initialAsset?: string | undefined; initialAmount?: string | undefined }
    /** An `initialAsset` other than shMON, aprMON or gMON is ignored. */
    stakeexit: { initialAsset?: string | undefined; initialAmount?: string | undefined }
    earn: { initialAmount?: string | undefined }
  }
}
