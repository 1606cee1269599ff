// A content script, isolated from the page. It carries calls and answers and never says who calls: the browser does.

import type { BrowserApi } from '#extension/browserApi.ts'
import { PAGE_GONE, TO_SITE, TO_WALLET } from '#extension/messages.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

declare const chrome: BrowserApi

const UNREACHABLE = { code: 4900, message: 'ZELVAR was updated or turned off. Reload this page.' }

const LEFT = { code: 4001, message: 'The page was left.' }

/** Ids of calls without an answer. */
const open = new Set<unknown>()

function toSite(message: unknown): void {
  open.delete(asRecord(message)['id'])
  dispatchEvent(new CustomEvent(TO_SITE, { detail: JSON.stringify(message) }))
}

/** The background replies only to turn a call away. Its answers arrive as messages, which outlive its restarts. */
async function toWallet(text: string): Promise<void> {
  const { id } = asRecord(attempt(() => JSON.parse(text) as unknown))
  open.add(id)
  let error: unknown
  try {
    error = await chrome.runtime.sendMessage({ type: TO_WALLET, text })
  } catch {
    error = UNREACHABLE
  }
  if (error) toSite({ id, error })
}

addEventListener(TO_WALLET, (event) => void toWallet(String((event as CustomEvent).detail)))
addEventListener('pagehide', () => {
  if (open.size === 0) return
  void attempt(() => chrome.runtime.sendMessage({ type: PAGE_GONE }).catch(() => undefined))
  // The browser can bring the page back as it was.
  for (const id of open) toSite({ id, error: LEFT })
})

chrome.runtime.onMessage.addListener(({ message, origin = location.origin }) => {
  // An event is sent to tabs, and a tab may have moved on to another site.
  if (origin === location.origin) toSite(message)
  return false
})
