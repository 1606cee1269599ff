/*
 * Opens and closes the native web view and keeps the browser store in step with it. The first
 * opening installs the listeners, after which page requests go to the request handler and
 * navigation, closing and load errors go into the store. Changes in the store or in the approval
 * queue decide whether the view is hidden.
 */
import { hasInAppBrowser } from '#app/session/platform/nativeShell.ts'
import { onWipe } from '#app/session/sessionHooks.ts'
import { toast } from '#app/ui/toast.ts'
import { clipText } from '#guard/core/clipText.ts'
import { isAsking, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'
import { asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { browserPlugin, refusal } from './browserPlugin.ts'
import { handleBrowserRequest } from './handleBrowserRequest.ts'
import { refuseParked } from './parkedReplies.ts'
import { t } from './texts.ts'
import { NO_PAGE, changeConnection, useDappBrowser } from './useDappBrowser.ts'

const { getState, setState } = useDappBrowser

let isListening = false
/**
 * What the view was last told, so that `stepAside` calls the plugin just when that changes.
 */
let isHidden = false

/** `chainId` is the network that the site starts on. Outside the native shell the site opens in a new tab. */
export function openBrowser(url: string, chainId?: number): void {
  if (!hasInAppBrowser()) return void window.open(url, '_blank', 'noopener,noreferrer')
  installBrowserListeners()
  const origin = attempt(() => new URL(url).origin) ?? ''
  // Stored before the page loads, so its first call already finds the network.
  if (origin && chainId !== undefined) changeConnection(origin, { chainId })
  // A browser closed while hidden leaves this true, but a new page starts out visible.
  isHidden = false
  // The handler runs after the `setState` below, even for an immediate failure, so the error isn't
  // overwritten.
  browserPlugin.open(url).catch(() => {
    onClosed()
    toast(reportLoadError(url), 'alert')
  })
  setState({ open: true, url, origin, title: '', error: null })
}

export async function closeBrowser(): Promise<void> {
  const closing = browserPlugin.close()
  onClosed()
  await closing
}

function installBrowserListeners(): void {
  if (isListening) return
  isListening = true
  browserPlugin.addListener('request', (event) => void handleBrowserRequest(event))
  browserPlugin.addListener('navigation', ({ url, origin, title }) =>
    setState({ url: asText(url), origin: asText(origin), ...(typeof title === 'string' && { title }) }),
  )
  browserPlugin.addListener('closed', onClosed)
  browserPlugin.addListener('loadError', ({ url }) => reportLoadError(url))
  useSiteQueue.subscribe(stepAside)
  useDappBrowser.subscribe(stepAside)
  onWipe(closeBrowser)
}

function onClosed(): void {
  // Must come before the refusals: they change the queue, and `stepAside` would otherwise show a
  // view that is gone.
  setState(NO_PAGE)
  refuseParked(refusal(4900, 'The browser was closed'))
}

function reportLoadError(url: unknown): string {
  const error = t('browser.loadFailed', { url: clipText(url, 200) })
  setState({ error })
  return error
}

/** The native view lies over the app, so it is hidden for as long as the app has something to ask. */
function stepAside(): void {
  const { open, awaitingUnlock } = getState()
  const mustHide = awaitingUnlock > 0 || isAsking(useSiteQueue.getState())
  if (!open || mustHide === isHidden) return
  isHidden = mustHide
  void (mustHide ? browserPlugin.hide() : browserPlugin.show())
}
