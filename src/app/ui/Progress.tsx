/** How far something has come, in percent. `label` says what. */
export function Progress({ percent, label }: { percent: number; label: string }) {
  const done = Math.min(100, Math.max(0, percent))
  return (
    <div
      className="z-progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(done)}
    >
      <i style={{ width: `${done}%` }} />
    </div>
  )
}
