/**
 * Splits the number at its spaces and puts each group of digits in a span, keeping their order.
 */
export function SafetyNumber({ label, safety }: { label: string; safety: string }) {
  return (
    <div className="z-field">
      <p className="z-label">{label}</p>
      <div className="kovra-safety z-mono" role="group" aria-label={label}>
        {safety.split(' ').map((digits, at) => (
          <span key={at}>{digits}</span>
        ))}
      </div>
    </div>
  )
}
