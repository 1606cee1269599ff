// Shows what the watch service pushes, and brings the person to it. Nothing is signed or traded from here.

import { isRecord } from '#lib/isRecord.ts'

/** Every field may be missing. */
interface Push {
  title?: string
  body?: string
  url?: string
  watchId?: string
}

/** A push that can't be read still says that something happened. */
export function readPush(data: Pick<PushMessageData, 'json'> | null): Push {
  try {
    const read: unknown = data?.json()
    return isRecord(read) ? read : {}
  } catch {
    return {}
  }
}

/** Each watch has at most one notification on the screen; a newer one takes its place and alerts again. */
export function notificationFor(push: Push): [title: string, options: NotificationOptions] {
  const { title = 'ZELVAR', body = '', url = '/', watchId } = push
  const options: NotificationOptions & { renotify: boolean } = {
    body,
    icon: '/logo.png',
    badge: '/logo.png',
    data: { url },
    tag: watchId ? `zelvar-watch-${watchId}` : 'zelvar',
    renotify: true,
  }
  return [title, options]
}

/** Whoever can push may only lead to a page of the wallet itself. */
export function safePath(link: unknown, origin: string): string {
  try {
    const address = new URL(typeof link === 'string' ? link : '/', origin)
    const { pathname, search, hash } = address
    // Read once more, a path that begins with two slashes names another site.
    return address.origin === origin && !pathname.startsWith('//') ? pathname + search + hash : '/'
  } catch {
    return '/'
  }
}

/** Takes the first window that can be shown, else a new one. */
export async function openAt(path: string, clients: Clients): Promise<void> {
  const windows = await clients.matchAll({ type: 'window', includeUncontrolled: true })
  const [first] = windows
  if (!first) {
    await clients.openWindow(path)
    return
  }
  // Loading the page anew locks the wallet, and takes away the trade that the notification told of.
  if (path !== '/') await first.navigate(path).catch(() => undefined)
  await first.focus()
}
