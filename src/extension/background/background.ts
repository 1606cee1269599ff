// The extension's service worker: the desk, joined to the browser.

import { effectiveNetworks } from '#app/settings/networks.ts'
import { readSettings } from '#app/settings/settingsRecord.ts'
import { appOrigin, profile } from '#config/deployment/profile.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import type { BrowserApi } from '#extension/browserApi.ts'
import { PAGE_GONE, TO_WALLET } from '#extension/messages.ts'
import { INSECURE_ORIGIN } from '#guard/core/routeSiteCall.ts'
import { kvStore } from '#lib/kvStore.ts'

import { askNode } from './askNode.ts'
import { type Records, createDesk } from './desk.ts'

declare const chrome: BrowserApi

const { session } = chrome.storage
const ignore = () => undefined

const desk = createDesk({
  // Sites are not in `storage.local`: content scripts can write there, and it would outlive a wipe.
  read: async (name) => {
    const kept =
      name === 'sites'
        ? ((await kvStore.get(guardKeys.extensionSites)) ?? {})
        : ((await session.get(name))[name] ?? [])
    return kept as Records[typeof name]
  },
  write: (name, value) =>
    name === 'sites' ? kvStore.set(guardKeys.extensionSites, value) : session.set({ [name]: value }),
  networks: async () => effectiveNetworks(await readSettings(await kvStore.get(appKeys.settings))),
  askNode,
  openWindow: async (url) =>
    (await chrome.windows.create({ url, type: 'popup', width: 420, height: 720 })).id,
  raiseWindow: (id) =>
    chrome.windows.update(id, { focused: true }).then(
      () => true,
      () => false,
    ),
  closeWindow: (id) => chrome.windows.remove(id).catch(ignore),
  // No message is awaited: a frozen tab takes it only when it wakes, and every other request would wait, too.
  tell: ({ tabId, documentId }, message) => {
    chrome.tabs.sendMessage(tabId, { message }, { documentId }).catch(ignore)
  },
  emit: async (message, origin) => {
    const tabs = await chrome.tabs.query(origin ? { url: `${origin}/*` } : {})
    for (const { id } of tabs) chrome.tabs.sendMessage(id, { message, origin }).catch(ignore)
  },
})

/** The local world serves its test site without TLS. */
const isSecure = (origin: string) =>
  origin.startsWith('https://') || (profile === 'local' && origin === appOrigin)

// Listeners are added at once: only those wake a background that the browser has ended.
chrome.runtime.onMessage.addListener((message, { origin = '', tab, documentId }, reply) => {
  // An approval window is a tab too, so only the origin tells our pages from a site.
  if (origin === location.origin) {
    desk.fromWallet(message).then(reply, () => reply())
    return true
  }
  if (message['type'] === PAGE_GONE && documentId) void desk.pageGone(documentId)
  if (message['type'] !== TO_WALLET || tab?.id === undefined || !documentId) return false
  if (isSecure(origin)) void desk.fromSite({ origin, tabId: tab.id, documentId }, String(message['text']))
  else reply(INSECURE_ORIGIN)
  return false
})
chrome.windows.onRemoved.addListener((id) => void desk.windowClosed(id))
chrome.action.onClicked.addListener(() => void chrome.tabs.create({ url: 'index.html' }))
