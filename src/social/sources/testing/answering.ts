import type { SourceEnv } from '#social/sources/SourceAdapter.ts'

export const NOW = Date.parse('2026-03-01T12:00:00Z')
export const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString()

/** A network that says what the test wants: a response, or the JSON of one. */
export function answering(answer: (url: URL) => unknown, now = NOW) {
  const asked: Request[] = []
  const env: SourceEnv = {
    now: () => now,
    fetch: async (input, init) => {
      const request = new Request(input, init)
      asked.push(request)
      const answered = answer(new URL(request.url))
      return answered instanceof Response ? answered : Response.json(answered)
    },
  }
  return { env, asked }
}

export const withStatus = (status: number) => new Response('{}', { status })
