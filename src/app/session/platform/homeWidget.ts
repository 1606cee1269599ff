// The widget of the Android app shows these texts on the phone's home screen, also while the wallet is closed.

import { askPlugin } from './nativeShell.ts'

export interface WidgetSnapshot {
  balanceText: string
  perpsText: string
}

export async function pushWidgetSnapshot({ balanceText, perpsText }: WidgetSnapshot): Promise<void> {
  const texts = {
    widget_balance: balanceText,
    widget_perps: perpsText,
    // Last: the widget shows how old the others are.
    widget_updated: String(Date.now()),
  }
  for (const [key, value] of Object.entries(texts)) await askPlugin('Preferences', 'set', { key, value })
  await askPlugin('Widget', 'refresh')
}

export const clearWidgetSnapshot = (): Promise<void> => pushWidgetSnapshot({ balanceText: '', perpsText: '' })

type Source = () => WidgetSnapshot | null

let source: Source | undefined

/** What the widget shows while the page is in the background. Returns the function that takes it away again. */
export function setWidgetSnapshotSource(next: Source): () => void {
  source = next
  return () => {
    if (source === next) source = undefined
  }
}

export async function refreshWidget(): Promise<void> {
  const snapshot = source?.()
  if (snapshot) await pushWidgetSnapshot(snapshot)
}
