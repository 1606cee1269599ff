const FNV_OFFSET = 2_166_136_261
const FNV_PRIME = 16_777_619

/** The two colours of an address: FNV-1a forwards for the first hue, and a variant backwards for the step to the second. */
export function avatarColors(address: string): [string, string] {
  const text = address.toLowerCase()
  let forwards = FNV_OFFSET
  let backwards = FNV_PRIME
  for (let at = 0; at < text.length; at++) {
    forwards = Math.imul(forwards ^ text.charCodeAt(at), FNV_PRIME) >>> 0
    backwards = Math.imul(backwards ^ text.charCodeAt(text.length - 1 - at), FNV_OFFSET) >>> 0
  }
  const hue = forwards % 360
  return [`hsl(${hue} 70% 55%)`, `hsl(${(hue + 40 + (backwards % 140)) % 360} 65% 40%)`]
}
