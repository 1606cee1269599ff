/** A person without a picture: initials on a colour that stays theirs. One's own account is an `AccountFace`. */
export function Face({ name, seed = name, size }: { name: string; seed?: string; size?: number }) {
  return (
    <span
      className={`z-mark z-face z-face--${tone(seed)}`}
      style={size ? { width: size, height: size, fontSize: size * 0.36 } : undefined}
      aria-hidden="true"
    >
      {initialsOf(name)}
    </span>
  )
}

const TONES = 8

function tone(seed: string): number {
  let sum = 0
  for (const letter of seed.toLowerCase()) sum = (sum * 31 + (letter.codePointAt(0) ?? 0)) >>> 0
  return sum % TONES
}

const CJK = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]`
const NUMBERED = new RegExp(String.raw`(?:\s|${CJK})(\d{1,2})$`, 'u')
const FIRST_CJK = new RegExp(`^${CJK}`, 'u')

/** "Mara’s wallet" gives MW, "Mira" gives MI, 佐藤 美咲 gives 佐; "Account 2" gives 2 in every language. */
function initialsOf(name: string): string {
  const number = NUMBERED.exec(name)?.[1]
  if (number) return number
  const words = name
    .replace(/[^\p{L}\p{N}\s]/gu, '')
    .trim()
    .split(/\s+/)
  const first = [...(words[0] ?? '')]
  if (first[0] && FIRST_CJK.test(first[0])) return first[0]
  const second = words.length > 1 ? [...(words.at(-1) ?? '')][0] : first[1]
  return `${first[0] ?? '?'}${second ?? ''}`.toUpperCase()
}
