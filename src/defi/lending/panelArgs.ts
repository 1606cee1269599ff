export type LendTab = 'supply' | 'borrow' | 'vaults'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    lend: { initialTab?: LendTab | undefined }
    loop: { initialAmount?: string | undefined }
    lend2: { initialTab?: 'euler' | 'curvance' | undefined }
  }
}
