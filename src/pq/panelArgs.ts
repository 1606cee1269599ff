import type { SendPrefill } from '#app/session/sendRequest.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    pqsend: { initial?: SendPrefill | undefined }
  }
}
