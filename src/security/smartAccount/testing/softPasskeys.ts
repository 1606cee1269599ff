import { createHash, generateKeyPairSync, type KeyObject, randomBytes, sign } from 'node:crypto'

import { vi } from 'vitest'

const sha256 = (data: Uint8Array | string) => createHash('sha256').update(data).digest()

/** Stands in for the browser's passkeys, with OpenSSL's P-256. Of those that may answer, the newest does. */
export function softPasskeys() {
  const made: { id: Buffer; privateKey: KeyObject }[] = []
  const create = async () => {
    const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
    const id = randomBytes(16)
    made.push({ id, privateKey })
    return { rawId: id, response: { getPublicKey: () => publicKey.export({ type: 'spki', format: 'der' }) } }
  }
  const get = async ({
    publicKey,
  }: {
    publicKey: { challenge: Uint8Array; allowCredentials: { id: Uint8Array }[] }
  }) => {
    const { challenge, allowCredentials: allowed } = publicKey
    const key = made.findLast(({ id }) => allowed.length === 0 || allowed.some((one) => id.equals(one.id)))
    if (!key) throw new DOMException('No such passkey', 'NotAllowedError')
    const clientData = { type: 'webauthn.get', challenge: Buffer.from(challenge).toString('base64url') }
    const clientDataJSON = Buffer.from(JSON.stringify(clientData))
    const authenticatorData = Buffer.concat([sha256('localhost'), Buffer.of(0x05, 0, 0, 0, 0)])
    const signature = sign(
      'sha256',
      Buffer.concat([authenticatorData, sha256(clientDataJSON)]),
      key.privateKey,
    )
    return { rawId: key.id, response: { authenticatorData, clientDataJSON, signature } }
  }
  vi.stubGlobal('PublicKeyCredential', {})
  vi.stubGlobal('location', new URL('http://localhost'))
  vi.stubGlobal('navigator', { credentials: { create, get } })
  return { create }
}
