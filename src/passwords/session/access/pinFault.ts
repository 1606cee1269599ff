export const MIN_PIN = 6

/** Why a device key refuses this PIN. */
export function pinFault(pin: string | undefined): string | undefined {
  if (pin === undefined || pin.length < MIN_PIN) return `Use a PIN of at least ${MIN_PIN} characters.`
  const isObvious = new Set(pin).size === 1 || '01234567890'.includes(pin) || '09876543210'.includes(pin)
  return isObvious ? 'That PIN is too easy to guess. Pick another.' : undefined
}
