/** A UUID, or the time and 8 random characters outside secure contexts, which have no `randomUUID`. */
export function randomId(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID()
  const random = Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36))
  return `${Date.now().toString(36)}-${random.join('')}`
}
