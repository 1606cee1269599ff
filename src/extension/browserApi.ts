/**
 * Types the part of the browser's extension API that `chrome` is declared with; nothing here runs.
 * Messages go from content scripts through `runtime` to the background, and back through `tabs`,
 * while `windows` carries the approval popups.
 */
interface Listeners<Listener> {
  addListener: (listener: Listener) => void
}

interface Sender {
  /**
   * These fields can be absent, so a receiver has to check them before it treats a message as
   * coming from a known caller.
   */
  origin?: string
  tab?: { id?: number }
  documentId?: string
}

/** A listener that returns true answers later. */
type MessageListener = (
  message: Record<string, unknown>,
  sender: Sender,
  reply: (answer?: unknown) => void,
) => boolean

export interface BrowserApi {
  runtime: { sendMessage: (message: object) => Promise<unknown>; onMessage: Listeners<MessageListener> }
  storage: {
    session: {
      get: (key: string) => Promise<Record<string, unknown>>
      set: (values: Record<string, unknown>) => Promise<void>
    }
  }
  tabs: {
    create: (tab: { url: string }) => Promise<unknown>
    query: (filter: { url?: string }) => Promise<{ id: number }[]>
    /**
     * With `documentId` the message reaches that one document. Without it, whatever the tab shows
     * by now receives it.
     */
    sendMessage: (tabId: number, message: object, to?: { documentId: string }) => Promise<unknown>
  }
  windows: {
    create: (window: { url: string; type: 'popup'; width: number; height: number }) => Promise<{ id: number }>
    update: (windowId: number, change: { focused: true }) => Promise<unknown>
    remove: (windowId: number) => Promise<void>
    onRemoved: Listeners<(windowId: number) => void>
  }
  action: { onClicked: Listeners<() => void> }
}
