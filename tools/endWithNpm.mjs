/** Ends what npm runs together with npm, even when that is killed and can't tell anybody. */
export function endWithNpm() {
  // Without npm, a shell may leave us to ourselves on purpose.
  if (!process.env.npm_lifecycle_event) return
  const parent = process.ppid
  setInterval(() => process.ppid === parent || process.exit(1), 250).unref()
}
