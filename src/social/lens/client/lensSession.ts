// The one session on Lens of this page. Its tokens stay in this module's memory: neither a store nor an error has them.

import { create } from 'zustand'

import { onLock } from '#app/session/sessionHooks.ts'
import { LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'

import type { LensActor } from './LensAccount.ts'
import { lensQuery, lensRefusal } from './lensQuery.ts'

interface Tokens {
  readonly accessToken: string
  readonly refreshToken: string
  readonly atMs: number
}

interface Parties {
  /** Who signs. */
  readonly persona: string
  /** For whom. */
  readonly account: string
}

type LensSession = Parties & Tokens
type SigningIn = Parties & { readonly done: Promise<void> }

const CHALLENGE = `mutation($r: ChallengeRequest!) { challenge(request: $r) { id text } }`
const TOKENS = `__typename
  ... on AuthenticationTokens { accessToken refreshToken }`
const AUTHENTICATE = `mutation($r: SignedAuthChallenge!) { authenticate(request: $r) { ${TOKENS}
  ... on WrongSignerError { reason } ... on ExpiredChallengeError { reason } ... on ForbiddenError { reason }
} }`
const REFRESH = `mutation($r: RefreshRequest!) { refresh(request: $r) { ${TOKENS}
  ... on ForbiddenError { reason }
} }`
const CURRENT = `query { currentSession { authenticationId } }`
const REVOKE = `mutation($r: RevokeAuthenticationRequest!) { revokeAuthentication(request: $r) }`

/** Lens ends them after ten minutes. */
const FRESH_MS = 8 * 60_000

let session: LensSession | undefined
let refreshing: Promise<string> | undefined
/** Signing out takes it away, so that a late answer opens nothing. */
let signingIn: SigningIn | undefined

/** Who is signed in, for screens. */
export const useLensParties = create<{ open: Parties | undefined }>()(() => ({ open: undefined }))

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
const areSame = (one: Parties, other: Parties) =>
  isSame(one.persona, other.persona) && isSame(one.account, other.account)

function setSession(next: LensSession | undefined): void {
  session = next
  useLensParties.setState({ open: next && { persona: next.persona, account: next.account } })
}

export function signedInAs(
  persona: string,
  account: string,
  open: Parties | undefined = useLensParties.getState().open,
): boolean {
  return open !== undefined && areSame(open, { persona, account })
}

/** For whom this persona is signed in. */
export function sessionAccount(persona: string): string | undefined {
  return session && isSame(session.persona, persona) ? session.account : undefined
}

/** Opens a session in place of any other. Asked for twice at once, it signs once. */
export function signIn(actor: LensActor, account: string): Promise<void> {
  const wanted = { persona: actor.address, account }
  if (signingIn && areSame(signingIn, wanted)) return signingIn.done
  const started: SigningIn = { ...wanted, done: open(actor, account, () => signingIn === started) }
  signingIn = started
  const end = () => {
    if (signingIn === started) signingIn = undefined
  }
  started.done.then(end, end)
  return started.done
}

async function open(actor: LensActor, account: string, isWanted: () => boolean): Promise<void> {
  const { keyring, accountId, persona, address } = actor
  const accountManager = { app: LENS_CHAIN.app, account, manager: address }
  const challenge = asRecord((await lensQuery(CHALLENGE, { accountManager }))['challenge'])
  const signature = await keyring.signLensLogin(
    accountId,
    persona,
    LENS_CHAIN.chainId,
    asText(challenge['text']),
  )
  const answer = (await lensQuery(AUTHENTICATE, { id: challenge['id'], signature }))['authenticate']
  const tokens = readTokens(answer)
  if (!tokens) throw lensRefusal(asRecord(answer)['reason'], t('notAccepted'))
  if (!isWanted()) {
    void revoke(tokens.accessToken)
    throw new UserError(t('signInFirst'))
  }
  setSession({ persona: address, account, ...tokens })
}

function readTokens(answer: unknown): Tokens | undefined {
  const { __typename, accessToken, refreshToken } = asRecord(answer)
  const isWhole = typeof accessToken === 'string' && typeof refreshToken === 'string'
  if (__typename !== 'AuthenticationTokens' || !isWhole || !accessToken || !refreshToken) return undefined
  return { accessToken, refreshToken, atMs: Date.now() }
}

/** Ends the session at once, if need be only that of one persona. Lens hears of it in the background. */
export function signOut(persona?: string): void {
  const isMeant = (one: Parties | undefined) => one && (persona === undefined || isSame(one.persona, persona))
  if (isMeant(signingIn)) signingIn = undefined
  if (!session || !isMeant(session)) return
  const { accessToken } = session
  setSession(undefined)
  void revoke(accessToken)
}

onLock(() => signOut())

async function revoke(accessToken: string): Promise<void> {
  try {
    const { currentSession } = await lensQuery(CURRENT, undefined, accessToken)
    const { authenticationId } = asRecord(currentSession)
    if (typeof authenticationId === 'string' && /^[0-9a-f-]{36}$/.test(authenticationId))
      await lensQuery(REVOKE, { authenticationId }, accessToken)
  } catch {
    // The tokens are forgotten here, and Lens ends them by itself.
  }
}

/** A token for a call, renewed if need be. Throws unless the session is that of the given parties. */
export async function lensAccessToken({ persona, account }: Partial<Parties>): Promise<string> {
  if (!session) throw new UserError(t('signInFirst'))
  const isOther =
    (persona !== undefined && !isSame(persona, session.persona)) ||
    (account !== undefined && !isSame(account, session.account))
  if (isOther) throw new UserError(t('otherPersona'))
  const age = Date.now() - session.atMs
  if (age >= 0 && age < FRESH_MS) return session.accessToken
  return (refreshing ??= refresh(session).finally(() => (refreshing = undefined)))
}

async function refresh(old: LensSession): Promise<string> {
  const tokens = readTokens((await lensQuery(REFRESH, { refreshToken: old.refreshToken }))['refresh'])
  const isStill = session === old
  if (!tokens) {
    if (isStill) setSession(undefined)
    throw new UserError(t('ended'))
  }
  if (!isStill) throw new UserError(t('signInFirst'))
  setSession({ ...old, ...tokens })
  return tokens.accessToken
}
