/*
 * Returns a fault for a PIN that is missing, short or easy to guess, and leaves the throwing to
 * its caller.
 */
import { KovraFault } from '#passwords/core/KovraFault.ts'

export const MIN_PIN = 6

export function pinFault(pin: string | undefined): KovraFault | undefined {
  if (pin === undefined || pin.length < MIN_PIN)
    return new KovraFault('shortPin', `Use a PIN of at least ${MIN_PIN} characters.`, { count: MIN_PIN })
  // Refuses 777777, 345678, 567890 and 987654, but lets 135790 pass.
  const isObvious = new Set(pin).size === 1 || '01234567890'.includes(pin) || '09876543210'.includes(pin)
  return isObvious ? new KovraFault('easyPin', 'That PIN is too easy to guess. Pick another.') : undefined
}
