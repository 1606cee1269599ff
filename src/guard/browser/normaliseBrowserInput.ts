import { WEB_SEARCH } from '#config/deployment/connections.ts'

const SCHEME = /^[a-z][a-z0-9+.-]*:/i
const HOST_AND_PATH = /^[^\s/]+\.[a-z]{2,}(?:\/\S*)?$/i

/** What was typed into the address field, as an https address: a site, or else a search for it. */
export function normaliseBrowserInput(typed: string): string | undefined {
  const text = typed.trim()
  if (text === '') return undefined
  if (/^https:\/\//i.test(text)) return text
  if (/^http:\/\//i.test(text)) return `https://${text.slice('http://'.length)}`
  if (!SCHEME.test(text) && HOST_AND_PATH.test(text)) return `https://${text}`
  return `${WEB_SEARCH}?q=${encodeURIComponent(text)}`
}
