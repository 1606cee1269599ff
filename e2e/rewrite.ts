import type { Visit } from './visit.ts'

/** For what the world's markets don't say. */
export function rewrite<Answer>(
  { context, world }: Pick<Visit, 'context' | 'world'>,
  url: RegExp,
  change: (answer: Answer) => Answer,
) {
  return context.route(url, async (route) => {
    const answer = await world.fetch(route.request().url())
    await route.fulfill({ json: change((await answer.json()) as Answer) })
  })
}
