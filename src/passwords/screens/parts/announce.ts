import { type ToastKind, toast } from '#app/ui/toast.ts'

const SHOWN_MS = 4500

export const announce = (text: string, kind: ToastKind = 'positive'): void => toast(text, kind, SHOWN_MS)
