import { attempt } from '#lib/attempt.ts'

const MAX_LENGTH = 600
/** Leaves no room for a user name, a port or a fragment. */
const FORM = /^https:\/\/[a-z\d.-]+\/[\w.~%!$&'()*+,;=:@/?-]*$/i

/** An https link to a public host; with `hosts`, to one of them or a subdomain. */
export function isSafeLink(value: unknown, hosts?: readonly string[] | null): value is string {
  if (typeof value !== 'string' || value.length > MAX_LENGTH || !FORM.test(value)) return false
  // The host as the browser will see it: "0x7f.1" is 127.0.0.1, and "printer.local." is "printer.local".
  const host = attempt(() => new URL(value).hostname.replace(/\.+$/, ''))
  if (!host?.includes('.') || /^[\d.]+$|\.(local|internal|localhost)$/.test(host)) return false
  return hosts?.some((allowed) => host === allowed || host.endsWith(`.${allowed}`)) ?? true
}
