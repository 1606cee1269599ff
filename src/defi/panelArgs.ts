export {}

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    stake: { initialAmount?: string | undefined }
    /** An `initialAsset` other than shMON, aprMON or gMON is ignored. */
    stakeexit: { initialAsset?: string | undefined; initialAmount?: string | undefined }
    earn: { initialAmount?: string | undefined }
  }
}
