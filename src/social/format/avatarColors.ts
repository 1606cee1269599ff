const FNV_OFFSET = 2_166_136_261
const FNV_PRIME = 16_777_619

/** The two colours of an address's round picture, the same on every device. */
export function avatarColors(address: string): [first: string, second: string] {
  const text = address.toLowerCase()
  let [one, other] = [FNV_OFFSET, FNV_PRIME]
  for (let at = 0; at < text.length; at++) {
    one = Math.imul(one ^ text.charCodeAt(at), FNV_PRIME) >>> 0
    other = Math.imul(other ^ text.charCodeAt(text.length - 1 - at), FNV_OFFSET) >>> 0
  }
  const hue = one % 360
  return [`hsl(${hue} 70% 55%)`, `hsl(${(hue + 40 + (other % 140)) % 360} 65% 40%)`]
}
