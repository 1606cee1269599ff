/*
 * Signs a manager in for an account and recognises the requests that follow. `challenge` stores a
 * text, `authenticate` exchanges its signature for a session with two tokens, `of` finds that
 * session by the access token, and `refresh` replaces both tokens. Challenges and sessions live in
 * memory.
 */
import { randomBytes, randomUUID } from 'node:crypto'

import { verifyMessage, type Address, type Hex } from 'viem'

import type { Clock } from '#world/clock.ts'

const TOKEN_MS = 10 * 60_000

interface Session {
  id: string
  account: Address
  manager: Address
  access: string
  refresh: string
  untilMs: number
}

/** Who is signed in. A refresh token is spent by its use. */
export function createSessions(clock: Clock) {
  const challenges = new Map<string, { text: string; account: Address; manager: Address }>()
  const sessions: Session[] = []
  const tokens = () => ({
    access: `access-${randomBytes(16).toString('hex')}`,
    refresh: `refresh-${randomBytes(16).toString('hex')}`,
    untilMs: clock.now() + TOKEN_MS,
  })
  const told = ({ access, refresh }: Session) => ({
    __typename: 'AuthenticationTokens',
    accessToken: access,
    refreshToken: refresh,
  })
  return {
    challenge: (site: URL, app: string, account: Address, manager: Address) => {
      const id = randomUUID()
      const text = [
        `${site.host} wants you to sign in with your Ethereum account:`,
        manager,
        '',
        `Sign in with Ethereum to ${app}`,
        '',
        `URI: ${site.origin}`,
        'Version: 1',
        'Chain ID: 232',
        `Nonce: ${randomUUID()}`,
        `Issued At: ${new Date(clock.now()).toISOString()}`,
      ].join('\n')
      // The very text that is returned is kept, since the signature is checked against it
      // character by character.
      challenges.set(id, { text, account, manager })
      return { id, text }
    },
    authenticate: async (id: string, signature: Hex) => {
      const challenge = challenges.get(id)
      // Removed before the signature is checked, so a challenge allows one attempt, even a failed
      // one.
      challenges.delete(id)
      if (!challenge) return { __typename: 'ExpiredChallengeError', reason: 'The challenge is gone' }
      const { text, account, manager } = challenge
      if (!(await verifyMessage({ address: manager, message: text, signature })))
        return { __typename: 'WrongSignerError', reason: 'Somebody else signed that' }
      const session = { id: randomUUID(), account, manager, ...tokens() }
      sessions.push(session)
      return told(session)
    },
    refresh: (token: string) => {
      // `untilMs` isn't looked at here: a session whose access token has run out can still be
      // refreshed.
      const session = sessions.find(({ refresh }) => refresh === token)
      if (!session) return { __typename: 'ForbiddenError', reason: 'The session has ended' }
      // Changes the session in place. Its id and account stay, while both old tokens stop
      // matching.
      return told(Object.assign(session, tokens()))
    },
    of: (headers: Headers) =>
      sessions.find(
        ({ access, untilMs }) => headers.get('authorization') === `Bearer ${access}` && clock.now() < untilMs,
      ),
    // Empties and refills the same array, because the other methods hold on to it.
    end: (id: string) => void sessions.splice(0, sessions.length, ...sessions.filter((one) => one.id !== id)),
    // Includes sessions whose access token has run out.
    count: () => sessions.length,
  }
}
