import { backendT } from '#agent/backend/texts.ts'
import { appOrigin } from '#config/deployment/profile.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'

import { type CloudRequest, events, post, reasonText } from './cloudRequest.ts'

const MAX_TOKENS = 4096
const BLAMES_PARAMETER =
  /max_tokens|max_completion_tokens|temperature|reasoning|unsupported (?:parameter|value)|unknown (?:parameter|field)|not supported/i

/** OpenAI's chat-completions API, which OpenRouter and xAI speak too. */
export async function* chatCompletionsStream(request: CloudRequest): AsyncGenerator<string> {
  let hasAnswered = false
  let finish = ''
  for await (const { error, choices } of events(request, await open(request))) {
    if (error) {
      const text = asText(error) || asText(asRecord(error)['message']) || 'unknown error'
      throw new UserError(backendT('cloud.error', { text: reasonText(request, text, 200) }))
    }
    const choice = asRecord(asList(choices)[0])
    finish = asText(choice['finish_reason']) || finish
    const piece = asText(asRecord(choice['delta'])['content'])
    if (!piece) continue
    hasAnswered = true
    yield piece
  }
  if (hasAnswered) return
  const { model } = request
  throw new UserError(
    finish === 'length'
      ? backendT('cloud.onlyThought', { model })
      : backendT('cloud.empty', { model, reason: finish && ` (${reasonText(request, finish, 40)})` }),
  )
}

async function open(request: CloudRequest) {
  const { providerId, model, apiKey } = request
  const isOpenRouter = providerId === 'openrouter'
  const headers = {
    authorization: `Bearer ${apiKey}`,
    ...(isOpenRouter && { 'HTTP-Referer': appOrigin, 'X-Title': 'ZELVAR' }),
  }
  const messages = request.messages.map(({ role, content }) => ({ role, content }))
  const send = async (tuning: object) => {
    const response = await post(request, '/chat/completions', headers, {
      model,
      messages,
      stream: true,
      ...tuning,
    })
    const { ok, status, statusText } = response
    return {
      status,
      body: ok ? response.body : null,
      reason: (ok ? '' : await response.text().catch(() => '')) || statusText,
    }
  }

  let answer = await send({
    temperature: 0.3,
    max_tokens: MAX_TOKENS,
    ...(isOpenRouter && { reasoning: { effort: 'low', exclude: true } }),
  })
  // Reasoning models take no temperature, and have another name for the limit.
  if (answer.status === 400 && BLAMES_PARAMETER.test(answer.reason))
    answer = await send({ max_completion_tokens: MAX_TOKENS })
  if (answer.body) return answer.body
  throw new UserError(
    backendT('cloud.status', { status: answer.status, text: reasonText(request, answer.reason, 160) }),
  )
}
