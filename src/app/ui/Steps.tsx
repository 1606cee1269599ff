/** One line of light that says where you are: steps done and the present one are lit. */
export function Steps({ at, of }: { at: number; of: number }) {
  return (
    <div className="z-steps" role="progressbar" aria-valuemin={1} aria-valuemax={of} aria-valuenow={at}>
      {Array.from({ length: of }, (_, step) => (
        <i key={step} className={step < at ? 'is-lit' : undefined} />
      ))}
    </div>
  )
}
