export type MailView =
  | { readonly is: 'thread'; readonly sessionId: string; readonly contactKey: string }
  | { readonly is: 'compose' }
  | { readonly is: 'identity' }

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    mail: { initial: MailView }
  }
}
