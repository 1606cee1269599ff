/*
 * A progress bar without a percentage under its label, with the status role so that screen readers
 * announce it.
 */
import { Progress } from '#app/ui/Progress.tsx'

export function Spinner({ label }: { label: string }) {
  return (
    <div className="z-group" role="status">
      <p className="z-note z-center">{label}</p>
      <Progress percent={undefined} label={label} />
    </div>
  )
}
