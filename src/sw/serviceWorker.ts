/*
 * Connects the worker's events to the file cache and the push functions: install fills the cache,
 * activate clears out old versions, and fetch, push and notification presses are handed on.
 */
import { type Build, offlineFiles } from './offlineFiles.ts'
import { notificationFor, openAt, readPush, safePath } from './pushes.ts'

declare const self: ServiceWorkerGlobalScope
declare const BUILD: Build

const { origin } = self.location
const files = offlineFiles(BUILD, self)

self.addEventListener('install', (event) => {
  // If a first file can't be kept, the install fails and the worker before this one stays.
  event.waitUntil(files.keepFirst().then(() => self.skipWaiting()))
})

self.addEventListener('activate', (event) => {
  event.waitUntil(files.dropOld().then(() => self.clients.claim()))
})

self.addEventListener('fetch', (event) => {
  const answer = files.answer(event.request, origin)
  // Without an answer the browser makes the request itself.
  if (answer) event.respondWith(answer)
})

self.addEventListener('push', (event) => {
  event.waitUntil(self.registration.showNotification(...notificationFor(readPush(event.data))))
})

self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  const { url } = (event.notification.data ?? {}) as { url?: unknown }
  event.waitUntil(openAt(safePath(url, origin), self.clients))
})
