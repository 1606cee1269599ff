import { commonT } from '#app/i18n/common.ts'

import { markClipboardWrite } from './secureCopy.ts'
import { uiT } from './texts.ts'
import { toast } from './toast.ts'

/** Copies anything that isn't secret and says so. False when the browser refuses. */
export async function copyText(text: string, message?: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    toast(uiT('ui.copyFailed'), 'alert')
    return false
  }
  markClipboardWrite()
  toast(message ?? commonT('act.copied'), 'positive')
  return true
}
