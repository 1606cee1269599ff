export interface Call {
  id: unknown
  method: string
  params: readonly unknown[]
}

/** What a node says when it refuses a call. */
export class Refusal extends Error {
  override name = 'Refusal'
  readonly code: number
  readonly data: unknown
  /** What some chains add beside these three. */
  readonly more: object
  constructor(code: number, message: string, data?: unknown, more: object = {}) {
    super(message)
    this.code = code
    this.data = data
    this.more = more
  }
}

/** The calls of a request's body: one, or a list that wants its answers as a list. */
function readCalls(body: string): { calls: Call[]; many: boolean } {
  let parsed: unknown
  try {
    parsed = JSON.parse(body)
  } catch {
    throw new Refusal(-32700, 'Parse error')
  }
  const many = Array.isArray(parsed)
  const calls = (many ? (parsed as unknown[]) : [parsed]).map((entry) => {
    const { id, method, params } = (entry ?? {}) as Partial<Call>
    if (typeof method !== 'string') throw new Refusal(-32600, 'Invalid Request')
    // Some chains name their parameters: those come as the first and only one.
    return { id: id ?? null, method, params: [params ?? []].flat() }
  })
  return { calls, many }
}

/** Answers a request with what `answer` gives for each call in it. */
export async function answerCalls(body: string, answer: (call: Call) => unknown): Promise<Response> {
  try {
    const { calls, many } = readCalls(body)
    const replies = await Promise.all(calls.map((call) => replyTo(call, answer)))
    return Response.json(many ? replies : replies[0])
  } catch (error) {
    if (error instanceof Refusal)
      return Response.json({ jsonrpc: '2.0', id: null, error: { code: error.code, message: error.message } })
    throw error
  }
}

async function replyTo(call: Call, answer: (call: Call) => unknown): Promise<object> {
  try {
    return { jsonrpc: '2.0', id: call.id, result: (await answer(call)) ?? null }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    const { code, message, data, more } = error
    return {
      jsonrpc: '2.0',
      id: call.id,
      error: { ...more, code, message, ...(data === undefined ? {} : { data }) },
    }
  }
}
