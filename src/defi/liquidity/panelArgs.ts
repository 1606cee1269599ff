export {}

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    /** Opens on the owner's position in the pool with this address. */
    lfjlp: { initialPool?: string | undefined }
  }
}
