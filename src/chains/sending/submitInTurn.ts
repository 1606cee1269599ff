import { askInTurn } from '#lib/endpoints.ts'

import { isRefusal } from './isRefusal.ts'

/**
 * Offers a transaction to one server after another until one takes or refuses it. A refusal that follows silence is thrown as
 * silence: it may be of the copy of what the first server took.
 */
export async function submitInTurn<Server, Answer>(
  servers: readonly Server[],
  submit: (server: Server) => Promise<Answer>,
): Promise<Answer> {
  let asked = 0
  try {
    const ask = (server: Server) => {
      asked += 1
      return submit(server)
    }
    return await askInTurn(servers, ask, { isFinal: isRefusal })
  } catch (error) {
    throw asked > 1 && isRefusal(error) ? new Error(error.message, { cause: error }) : error
  }
}
