/*
 * Checks a sign-in text line by line against the persona, the deployment and the clock, and
 * returns the parts that identify the session. The text has ten lines in a fixed order, so each
 * check reads its line by index. The first mismatch throws a UserError, and nothing is returned
 * for a text that passes only in part.
 */
import { LENS_SIGN_IN_HOSTS, LOCAL_HOSTS } from '#config/deployment/social.ts'
import { isSameAddress } from '#core/social/transactionFields.ts'
import { UserError } from '#lib/UserError.ts'

import type { LensDeployment } from './lensDeployment.ts'

export interface LensSignIn {
  domain: string
  nonce: string
  issuedAt: string
}

const FRESH_MS = 10 * 60_000
/**
 * The groups are domain, host and port: 'localhost:3000' gives 'localhost:3000', 'localhost' and
 * ':3000'.
 */
const GREETING = /^(([a-z0-9.-]{1,100})(:\d{1,5})?) wants you to sign in with your Ethereum account:$/
const STATEMENT = /^Sign in with Ethereum to (.*)$/
const URI = /^URI: (https?):\/\/([^/]*)\/?$/
const NONCE = /^Nonce: ([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})$/
const ISSUED = /^Issued At: (\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{1,9})?(?:Z|[+-]\d\d:\d\d))$/

const refusal = (reason: string) => new UserError(`Not a Lens sign-in this persona will sign: ${reason}`)

/** Lens writes the text; anything but its EIP-4361 sign-in for this persona and this app could be a signature for more. */
export function checkLensSignIn(
  text: unknown,
  { signer, deployment, now }: { signer: string; deployment: LensDeployment; now: number },
): LensSignIn {
  if (typeof text !== 'string' || text.length > 600) throw refusal('not the sign-in text')
  const lines = text.split('\n')
  // An exact count leaves no room for the optional EIP-4361 lines, such as resources or an
  // expiration time.
  if (lines.length !== 10) throw refusal('unexpected lines')
  // A line that doesn't match gives an empty array, so the destructured parts are undefined and
  // the check after it refuses.
  const read = (at: number, pattern: RegExp) => pattern.exec(lines[at] ?? '')?.slice(1) ?? []

  const [domain, host, port] = read(0, GREETING)
  if (!domain || !host) throw refusal('first line')
  const isLocal = LOCAL_HOSTS.includes(host)
  if (!LENS_SIGN_IN_HOSTS.includes(host) || (port && !isLocal)) throw refusal('it is for another site')
  if (!isSameAddress(lines[1], signer)) throw refusal('it is for another address')
  if (lines[2] !== '' || lines[4] !== '') throw refusal('unexpected lines')
  if (!isSameAddress(read(3, STATEMENT)[0], deployment.app)) throw refusal('it is for another Lens app')

  const [scheme, authority] = read(5, URI)
  if (authority !== domain) throw refusal('its address does not match its site')
  if (scheme !== 'https' && !isLocal) throw refusal('it is not for a secure site')
  if (lines[6] !== 'Version: 1') throw refusal('version')
  if (lines[7] !== `Chain ID: ${deployment.chainId}`) throw refusal('it is for another chain')
  const [nonce] = read(8, NONCE)
  if (!nonce) throw refusal('nonce')

  // A missing match becomes '', which parses to NaN and is refused below. A fraction of '.5' is
  // read as '.500', and '.123456789' as '.123'.
  const [issuedAt = ''] = read(9, ISSUED)
  // Engines agree only on exactly three digits of a fraction.
  const issuedMs = Date.parse(issuedAt.replace(/\.\d+/, (fraction) => fraction.padEnd(4, '0').slice(0, 4)))
  if (Number.isNaN(issuedMs)) throw refusal('time')
  // The difference counts both ways, so a time more than ten minutes ahead is refused as well.
  if (Math.abs(now - issuedMs) > FRESH_MS) throw refusal('it is not fresh')
  return { domain, nonce, issuedAt }
}
