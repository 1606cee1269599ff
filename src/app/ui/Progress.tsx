/** How far something has come, in percent. `label` says what. Without a percent a light runs along the bar. */
export function Progress({ percent, label }: { percent?: number | undefined; label: string }) {
  const done = percent === undefined ? undefined : Math.min(100, Math.max(0, percent))
  return (
    <div
      className="z-progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={done && Math.round(done)}
    >
      <i style={done === undefined ? undefined : { width: `${done}%` }} />
    </div>
  )
}
