import { type ToastKind, toast } from '#app/ui/toast.ts'

const SHOWN_MS = 4500
/** A failure takes several sentences, and the screen that would keep them is gone. */
const ALERT_MS = 10_000

export const announce = (text: string, kind: ToastKind = 'positive'): void =>
  toast(text, kind, kind === 'alert' ? ALERT_MS : SHOWN_MS)
