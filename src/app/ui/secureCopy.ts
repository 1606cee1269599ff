// A copied secret is taken out of the clipboard again, but never something that was copied after it. That can't reach a
// clipboard history of the system, nor clear after the page has closed.

export type NativeSecretCopy = (secret: { text: string; clearAfterMs: number }) => Promise<unknown>

let generation = 0
let pageLeft = false
let nativeCopy: NativeSecretCopy | undefined

/** A later copy of anything cancels the clearing of an earlier secret. */
export function markClipboardWrite(): void {
  generation++
}

/** Notices every copy and cut in the page and every time the person goes elsewhere. Called once at start-up. */
export function watchClipboard(native?: NativeSecretCopy): () => void {
  nativeCopy = native
  const leave = () => {
    pageLeft = true
  }
  const hide = () => {
    if (document.hidden) leave()
  }
  document.addEventListener('copy', markClipboardWrite, true)
  document.addEventListener('cut', markClipboardWrite, true)
  document.addEventListener('visibilitychange', hide)
  window.addEventListener('blur', leave)
  return () => {
    nativeCopy = undefined
    document.removeEventListener('copy', markClipboardWrite, true)
    document.removeEventListener('cut', markClipboardWrite, true)
    document.removeEventListener('visibilitychange', hide)
    window.removeEventListener('blur', leave)
  }
}

/** True when the native shell took the text and will clear it; false when the page does what a page can. */
export async function secureCopy(text: string, ms = 60_000): Promise<boolean> {
  const own = ++generation
  pageLeft = false
  if (nativeCopy) {
    try {
      await nativeCopy({ text, clearAfterMs: ms })
      return true
    } catch {
      // The web clipboard is the next best.
    }
  }
  await navigator.clipboard.writeText(text)
  setTimeout(() => {
    if (generation === own) clear(text).catch(() => undefined)
  }, ms)
  return false
}

async function clear(text: string): Promise<void> {
  // If the clipboard can't be read, it is cleared only while the page never lost focus: it may hold something else by now.
  const ours = (await mayRead())
    ? (await navigator.clipboard.readText()) === text
    : !pageLeft && document.hasFocus()
  if (ours) await navigator.clipboard.writeText('')
}

async function mayRead(): Promise<boolean> {
  try {
    const { state } = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName })
    return state === 'granted'
  } catch {
    return false
  }
}
