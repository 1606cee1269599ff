import type { Ground } from '#world/ground.ts'

import { anthropicMessages, chatCompletions } from './cloud.ts'
import { type Message, type Model, demoModel } from './demoModel.ts'
import { TINY_MODEL, hub } from './hub.ts'

interface Page {
  title: string
  snippet: string
  url: string
}

/** What the agent thinks with: a hub with a tiny model, the four cloud providers, and the backend's web search. */
export function setUp(ground: Ground) {
  let file = TINY_MODEL
  let model = demoModel
  let pages: readonly Page[] = [
    {
      title: 'Monad docs',
      snippet: 'Monad is an EVM-compatible layer 1 with parallel execution.',
      url: 'https://docs.monad.xyz',
    },
  ]
  const conversations: (readonly Message[])[] = []
  const reply: Model = (messages) => {
    conversations.push(messages)
    conversations.splice(0, conversations.length - 50)
    return model(messages)
  }

  ground.service(
    'model-hub',
    hub(() => file),
  )
  ground.service('openrouter', chatCompletions('/api/v1', reply))
  ground.service('xai', chatCompletions('/v1', reply))
  ground.service('openai', chatCompletions('/v1', reply))
  ground.service('anthropic', anthropicMessages(reply))
  ground.backend('websearch', ({ query }) =>
    query.get('q')
      ? Response.json({ results: pages })
      : Response.json({ error: 'missing q' }, { status: 400 }),
  )

  return {
    /** What the cloud models were sent, the latest last. */
    conversations,
    answerWith: (next: Model) => void (model = next),
    publish: (...next: Page[]) => void (pages = next),
    /** While on, the hub serves a file of the right size with one byte changed. */
    tamper: (on: boolean) =>
      void (file = on ? Buffer.concat([TINY_MODEL.subarray(0, -1), Buffer.of(1)]) : TINY_MODEL),
  }
}
