import type { PasswordStrength } from '#app/settings/passwordStrength.ts'

/** Five bars of light and a word: how long a password would hold. Without one it only keeps its room. */
export function StrengthMeter({ strength: { level, label } }: { strength: PasswordStrength }) {
  const lit = level === 4 ? 5 : level
  return (
    <span className="z-strength" data-level={level}>
      <span aria-hidden="true">
        {[1, 2, 3, 4, 5].map((bar) => (
          <i key={bar} className={bar <= lit ? 'is-lit' : undefined} />
        ))}
      </span>
      {label}
    </span>
  )
}
