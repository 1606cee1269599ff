import { secureCopy } from './secureCopy.ts'
import { uiT } from './texts.ts'
import { toast } from './toast.ts'

/** Copies a phrase or a key, which leaves the clipboard again after a minute where that can be done. */
export async function copySecretText(text: string, message?: string): Promise<boolean> {
  try {
    const clearsItself = await secureCopy(text)
    toast(message ?? uiT(clearsItself ? 'ui.copiedClears' : 'ui.copiedPasteNow'), 'positive')
    return true
  } catch {
    toast(uiT('ui.copyFailed'), 'alert')
    return false
  }
}
