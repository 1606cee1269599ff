const ASK_AGAIN_MS = 10_000

/** The `refetchInterval` of what isn't drawn while it is unknown: after an outage it appears by itself. */
export const untilAnswered = ({ state }: { state: { status: string } }): number | false =>
  state.status === 'error' && ASK_AGAIN_MS
