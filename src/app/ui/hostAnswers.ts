import { withTimeout } from '#lib/withTimeout.ts'

/** Whether the app's own host can be reached. A browser calls itself online in a tunnel, too. */
export function hostAnswers(): Promise<boolean> {
  const asked = fetch(location.pathname, { method: 'HEAD', cache: 'no-store' })
  return withTimeout(
    asked.then(() => true),
    5000,
    false,
  )
}
